import '@/ui_kit/lists/sizes_in_tests';
import { cleanup } from '@testing-library/react';
import { afterEach } from 'vitest';

afterEach(cleanup);

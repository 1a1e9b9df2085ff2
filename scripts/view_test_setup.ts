import '@/ui_kit/lists/sizes_in_tests';
import { cleanup, configure } from '@testing-library/react';
import { afterEach } from 'vitest';

afterEach(cleanup);

// A busy machine takes its time.
configure({ asyncUtilTimeout: 5000 });

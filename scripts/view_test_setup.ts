import '@/ui_kit/lists/sizes_in_tests';
import { cleanup, configure } from '@testing-library/react';
import { afterEach } from 'vitest';

afterEach(cleanup);

// A busy machine takes its time.
configure({ asyncUtilTimeout: 10_000 });

// A browser lets nobody reach what is inert, such as a sheet on its way out. The DOM of the tests does not know that.
const inertRule = document.createElement('style');
inertRule.textContent = '[inert] { display: none }';
document.head.append(inertRule);

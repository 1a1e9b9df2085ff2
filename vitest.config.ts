import { defineConfig } from 'vitest/config';
import { appPlugins } from './vite.config.ts';

const shared = { plugins: appPlugins(), resolve: { tsconfigPaths: true } };

export default defineConfig({
  test: {
    projects: [
      {
        ...shared,
        test: {
          name: 'logic',
          testTimeout: 20_000,
          environment: 'node',
          include: ['src/**/*.test.ts', 'sandbox/**/*.test.ts'],
          setupFiles: ['scripts/test_setup.ts'],
        },
      },
      {
        ...shared,
        test: {
          name: 'views',
          testTimeout: 20_000,
          environment: 'happy-dom',
          include: ['src/**/*.test.tsx'],
          setupFiles: ['scripts/test_setup.ts', 'scripts/view_test_setup.ts'],
        },
      },
    ],
  },
});

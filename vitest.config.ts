import { defineConfig } from 'vitest/config';
import { appPlugins } from './vite.config.ts';

// The app shows local times, and its users live in China.
process.env.TZ = 'Asia/Shanghai';

const shared = { plugins: appPlugins(), resolve: { tsconfigPaths: true } };
/**
 * Tests that mock or reload modules, or start a service that cannot be stopped. All others share their modules, which
 * takes a third of the time.
 */
const apart = 'src/**/*.apart.test.{ts,tsx}';

interface Project {
  name: string;
  include: string[];
  exclude?: string[];
  environment?: string;
  isolate?: boolean;
}

const project = ({ environment = 'node', isolate = false, ...rest }: Project) => ({
  ...shared,
  test: {
    ...rest,
    environment,
    isolate,
    testTimeout: 60_000,
    hookTimeout: 60_000,
    expect: { poll: { timeout: 10_000 } },
    setupFiles: [
      'scripts/test_setup.ts',
      ...(environment === 'node' ? [] : ['scripts/view_test_setup.ts']),
      ...(isolate ? [] : ['scripts/fresh_device.ts']),
    ],
  },
});

export default defineConfig({
  test: {
    projects: [
      project({ name: 'logic', include: ['{src,sandbox}/**/*.test.ts'], exclude: [apart] }),
      project({ name: 'views', include: ['src/**/*.test.tsx'], exclude: [apart], environment: 'happy-dom' }),
      project({ name: 'logic apart', include: ['src/**/*.apart.test.ts'], isolate: true }),
      project({
        name: 'views apart',
        include: ['src/**/*.apart.test.tsx'],
        environment: 'happy-dom',
        isolate: true,
      }),
    ],
  },
});

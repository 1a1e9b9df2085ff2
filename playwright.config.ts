import { defineConfig } from '@playwright/test';

/** Tests can run in parallel, because each starts its own sandbox on a free port. */
export default defineConfig({
  testDir: 'journeys',
  timeout: 240_000,
  expect: { timeout: 30_000 },
  workers: 3,
  reporter: [['list']],
  use: {
    viewport: { width: 390, height: 844 },
    hasTouch: true,
    isMobile: true,
    locale: 'zh-CN',
    timezoneId: 'Asia/Shanghai',
    launchOptions: { executablePath: process.env.CHROMIUM ?? '/usr/bin/chromium' },
    screenshot: 'only-on-failure',
  },
});

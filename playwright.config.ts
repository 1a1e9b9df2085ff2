import { defineConfig } from '@playwright/test';

/** Each journey starts a sandbox of its own on a free port, so they run side by side. */
export default defineConfig({
  testDir: 'journeys',
  timeout: 240_000,
  expect: { timeout: 30_000 },
  workers: 3,
  // A stranger's machine may stall for a moment; a real fault fails every time.
  retries: process.env.CI ? 2 : 0,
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

/*
 * Builds this folder by itself into `dist-empty`. `emptyOutDir` is set because Vite doesn't empty
 * a folder outside `root` by default.
 */
import { defineConfig } from 'vite';

export default defineConfig({
  root: import.meta.dirname,
  build: { outDir: '../../../dist-empty', emptyOutDir: true },
});

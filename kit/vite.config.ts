/*
 * Configures a separate Vite app rooted in this folder, which shares the main app's plugins,
 * sources and public files but has its own cache and output.
 */
import { fileURLToPath } from 'node:url';
import { defineConfig } from 'vite';
import { appPlugins } from '../vite.config.ts';

const folder = (path: string) => fileURLToPath(new URL(path, import.meta.url));

export default defineConfig({
  root: folder('.'),
  publicDir: folder('../public'),
  cacheDir: folder('../node_modules/.vite-kit'),
  plugins: appPlugins(),
  resolve: { alias: { '@': folder('../src') } },
  server: { fs: { allow: [folder('..')] } },
  build: { outDir: folder('../dist-kit'), emptyOutDir: true },
});

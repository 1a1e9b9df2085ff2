import tailwindcss from '@tailwindcss/vite';
import react from '@vitejs/plugin-react';
import icons from 'unplugin-icons/vite';
import { defineConfig } from 'vite';
import { runtimeConfig } from './scripts/runtime_config.ts';

export const appPlugins = () => [react(), tailwindcss(), icons({ scale: 1, compiler: 'jsx', jsx: 'react' })];

export default defineConfig({
  plugins: [...appPlugins(), runtimeConfig()],
  resolve: { tsconfigPaths: true },
  build: { target: 'es2022', assetsInlineLimit: 2048 },
});

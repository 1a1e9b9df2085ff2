import tailwindcss from '@tailwindcss/vite';
import react from '@vitejs/plugin-react';
import icons from 'unplugin-icons/vite';
import { defineConfig } from 'vite';
import { runtimeConfig } from './scripts/runtime_config.ts';

export const appPlugins = () => [
  react(),
  tailwindcss(),
  icons({
    scale: 1,
    compiler: 'jsx',
    jsx: 'react',
    // They decorate what stands beside them. One that speaks for itself says so: `role="img" aria-label="已置顶"`.
    iconCustomizer: (_collection, _icon, props) => {
      props.role = 'none';
    },
  }),
];

/**
 * Left alone, the bundler makes a file of every icon that two pages share, and home waits for fifty of them.
 * A file takes along what its pages need, so those that are opened first stand first.
 */
const fewFiles = [
  { name: 'start', tags: ['$initial' as const] },
  { name: 'sign_in', test: /\/src\/auth\/login\/login_page/ },
  { name: 'home', test: /\/src\/(home\/(?!groups_tab|messages_tab)|app\/main_shell)/ },
  { name: 'chat', test: /\/src\/app\/user_services/ },
  { name: 'kit', test: /\/src\/(ui_kit|core)\/|~icons|node_modules/, minShareCount: 2 },
];

export default defineConfig({
  plugins: [...appPlugins(), runtimeConfig()],
  resolve: { tsconfigPaths: true },
  build: {
    // The oldest browsers that the README names.
    target: ['chrome111', 'safari16.4', 'firefox128'],
    assetsInlineLimit: 2048,
    // Apart from the files of `public/`: these have a hash in their name, so a server may let them be kept for ever.
    assetsDir: 'built',
    rolldownOptions: { output: { codeSplitting: { groups: fewFiles } } },
  },
});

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
    // Icons are decorative by default. An icon with a meaning of its own sets `role="img" aria-label="已置顶"`.
    iconCustomizer: (_collection, _icon, props) => {
      props.role = 'none';
    },
  }),
];

/**
 * Groups of modules that are bundled into one file. By default, each icon that two pages share gets its own file, and
 * the home page loads fifty of them. Earlier groups also get the modules that they share with later ones.
 */
const bundleGroups = [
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
    // The oldest supported browsers, as in the README.
    target: ['chrome111', 'safari16.4', 'firefox128'],
    assetsInlineLimit: 2048,
    // Separate from the files of `public/`: these have a hash in their names, so they can be cached forever.
    assetsDir: 'built',
    rolldownOptions: { output: { codeSplitting: { groups: bundleGroups } } },
  },
});

/*
 * Mounts a gallery of the interface components, with one section at a time below a bar that picks
 * the section and flips the theme. The section modules are found by their file path and loaded on
 * demand, so a new file in the folder gets its button without a change here. Account, theme and
 * page stack are set up at module level, before the first render can read them.
 */
import { configure } from 'mobx';
import { type ComponentType, useState } from 'react';
import { createRoot } from 'react-dom/client';
import { setActiveAccount } from '@/core/session/active_account';
import { Tappable } from '@/ui_kit/basics/tappable';
import { followHistory, LayerStackView, page, replaceAll } from '@/ui_kit/navigation';
import { ToastHost } from '@/ui_kit/overlays/toast_host';
import '@/style.css';

// Lets MobX state change outside actions, as PickingScreen does when it assigns rows after an
// await.
configure({ enforceActions: 'never' });
setActiveAccount('1'); // the cache of profile pictures needs an account

/**
 * Each value is a function that imports its module when called, so nothing is loaded until a
 * section is shown.
 */
const sections = import.meta.glob<{ default: ComponentType }>('./sections/*.tsx');
/**
 * Keeps the bare file name: './sections/basics.tsx' becomes 'basics'.
 */
const names = Object.keys(sections).map((path) => path.replace(/.*\/(.*)\.tsx/, '$1'));
const query = new URLSearchParams(location.search);

document.documentElement.dataset.theme = query.get('theme') ?? 'light';

/** `?section=basics&theme=dark` selects a section and a theme. */
const Kit = () => {
  const [Section, setSection] = useState<ComponentType>();
  const show = async (name: string) => {
    // A name without a module gives undefined here, and the section on screen stays as it is.
    const loaded = await sections[`./sections/${name}.tsx`]?.();
    // The component is wrapped in a function because React would call a bare function as a state
    // updater instead of storing it.
    if (loaded) setSection(() => loaded.default);
  };
  const toggleTheme = () => {
    const { dataset } = document.documentElement;
    dataset.theme = dataset.theme === 'dark' ? 'light' : 'dark';
  };
  // The initializer serves as a step that runs on mount and not on later renders. Without a
  // section in the query nothing is loaded, and the main area starts empty.
  useState(() => query.has('section') && void show(query.get('section') ?? ''));

  return (
    <div className="absolute inset-0 flex flex-col">
      <nav className="no-scrollbar flex shrink-0 gap-8 overflow-x-auto p-12">
        <Tappable className="shrink-0 rounded-full bg-surface px-12 py-6 text-13" onTap={toggleTheme}>
          亮 / 暗
        </Tappable>
        {names.map((name) => (
          <Tappable
            key={name}
            className="shrink-0 rounded-full bg-accent-tint px-12 py-6 text-13 text-accent"
            onTap={() => show(name)}
          >
            {name}
          </Tappable>
        ))}
      </nav>
      <main className="relative min-h-0 grow scroll-y">{Section && <Section />}</main>
    </div>
  );
};

replaceAll(page(() => Kit));
followHistory(() => 'kit');
createRoot(document.getElementById('root')!).render(
  <>
    <LayerStackView placeholder={() => null} />
    <ToastHost />
  </>,
);

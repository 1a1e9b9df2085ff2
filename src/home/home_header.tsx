import { pages } from '@/app/navigation/pages';
import { ScanEntryButton } from '@/auth/scan/scan_entry_button';
import { Tappable } from '@/ui_kit/basics/tappable';
import { push } from '@/ui_kit/navigation';
import { youthModeGate } from '@/youth_mode/youth_mode_gate';
import SearchIcon from '~icons/ic/round-search';
import './home.css';

/** The background of the header and the content below it. */
export const HomeHeaderBackdrop = () => (
  <div
    aria-hidden="true"
    className="home-backdrop pointer-events-none absolute inset-x-0 top-0 h-[calc(env(safe-area-inset-top,0px)+178px+clamp(0px,(1rem-16px)*2.5,40px))]"
  />
);

type SearchScope = 'all' | 'providers';

/** Youth mode blocks the search. */
export function openSearch(scope: SearchScope) {
  if (!youthModeGate('搜索')) void push(pages.search, { scope });
}

interface SearchBoxProps {
  hint: string;
  onTap: () => void;
}

/** Looks like a text field, but opens the search page. */
const SlantedSearchBox = ({ hint, onTap }: SearchBoxProps) => (
  <Tappable
    label={`搜索，${hint}`}
    onTap={onTap}
    className="flex min-h-44 min-w-0 grow items-center gap-8 rounded-16 border bg-surface/72 px-14"
  >
    <SearchIcon className="size-20 shrink-0 text-primary/55" />
    <span className="truncate text-13 text-primary/55">{hint}</span>
  </Tappable>
);

interface HeaderBarProps {
  title: string;
  searchHint: string;
  searchScope: SearchScope;
}

export const HomeHeaderBar = ({ title, searchHint, searchScope }: HeaderBarProps) => (
  <header className="relative flex shrink-0 items-center ps-16 pe-8 pt-[calc(env(safe-area-inset-top,0px)+8px)] pb-8">
    <img src="/assets/logo/1024x1024-Transparent.png" alt="" className="size-48 shrink-0" />
    <h1 className="mx-8 me-10 shrink-0 text-16 font-extrabold tracking-[0.6px]">{title}</h1>
    <SlantedSearchBox hint={searchHint} onTap={() => openSearch(searchScope)} />
    <span className="ms-8">
      <ScanEntryButton />
    </span>
  </header>
);

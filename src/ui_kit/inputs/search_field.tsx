import { useRef } from 'react';
import ClearIcon from '~icons/ic/round-cancel';
import SearchIcon from '~icons/ic/round-search';
import { PageHeader } from '../basics/page_header';
import { Tappable } from '../basics/tappable';
import { KeyboardKeepRegion } from './focus_rules';
import { TextInput } from './text_input';

interface SearchFieldProps {
  value: string;
  /** Also called during a composition, with `composing` set. */
  onChange: (value: string, composing: boolean) => void;
  placeholder: string;
  onSubmit?: (value: string) => void;
  autoFocus?: boolean;
}

/** Longer texts find nothing, and some servers reject such long addresses. */
export const MAX_SEARCH_LENGTH = 100;

export function SearchField(props: SearchFieldProps) {
  const input = useRef<HTMLInputElement>(null);
  const clear = () => {
    props.onChange('', false);
    input.current?.focus();
  };
  return (
    <div className="flex min-h-44 items-center gap-10 rounded-16 border bg-page-background ps-14 text-14">
      <SearchIcon className="size-20 shrink-0 text-tertiary" />
      <TextInput {...props} ref={input} maxLength={MAX_SEARCH_LENGTH} action="search" />
      <KeyboardKeepRegion>
        {props.value && (
          <Tappable
            label="清空搜索"
            onTap={clear}
            className="tap flex size-42 items-center justify-center text-tertiary"
          >
            <ClearIcon className="size-20" />
          </Tappable>
        )}
      </KeyboardKeepRegion>
    </div>
  );
}

/** Sticks to the top of a list while it scrolls. */
export const ListSearchField = (props: SearchFieldProps) => (
  <div className="sticky top-0 z-1 bg-page-background px-16 py-8">
    <SearchField {...props} />
  </div>
);

interface SearchHeaderProps extends SearchFieldProps {
  title: string;
}

/** The header of a search page. */
export const SearchHeader = ({ title, ...field }: SearchHeaderProps) => (
  <div className="shrink-0 border-b bg-[radial-gradient(circle_160px_at_100%_-25%,color-mix(in_srgb,var(--color-accent)_10%,transparent),transparent_72%),linear-gradient(color-mix(in_srgb,var(--color-page-background),var(--color-accent-tint)_42%),var(--color-page-background))]">
    <PageHeader title={title} />
    <div className="px-16 pb-12">
      <SearchField {...field} />
    </div>
  </div>
);

import type { ReactNode } from 'react';

/** What every opened component receives beside its parameters. */
export interface PageExit<Result> {
  /** Closes the page, wherever it stands in the stack, and answers whoever opened it. */
  close(result?: Result): void;
}

/**
 * The type of a page's component. Annotate the component with it: the table of pages then knows the
 * parameters and the result without looking into the component's body, which itself uses the table.
 */
export type PageView<Params = object, Result = void> = (props: Params & PageExit<Result>) => ReactNode;

/**
 * - `page` slides in and hides what is below it.
 * - `sheet` and `dialog` stand over a dimmed barrier that closes them.
 * - `overlay` is the bare screen: menus and viewers bring their own barrier and motion.
 */
export type PageKind = 'page' | 'sheet' | 'dialog' | 'overlay';

export interface Page<Params = object, Result = void> {
  readonly kind: PageKind;
  readonly load: () => PageView<Params, Result> | Promise<PageView<Params, Result>>;
  /** Set for pages of the table. Only a named page can be opened again after a reload. */
  name?: string;
}

// biome-ignore lint/suspicious/noExplicitAny: the stack holds pages of all parameters and results
export type AnyPage = Page<any, any>;

/** Loads the code once; from then on the page opens without a wait. */
export function page<Params, Result>(
  load: Page<Params, Result>['load'],
  kind: PageKind = 'page',
): Page<Params, Result> {
  let loaded: PageView<Params, Result> | undefined;
  const keep = (view: PageView<Params, Result>) => {
    loaded = view;
    return view;
  };
  return {
    kind,
    load: () => {
      const view = loaded ?? load();
      return view instanceof Promise ? view.then(keep) : view;
    },
  };
}

/** Fetches a page's code before anybody opens it. When that fails, opening it tries again. */
export async function preload(page: AnyPage): Promise<void> {
  await Promise.resolve(page.load()).catch(() => undefined);
}

const named = new Map<string, AnyPage>();

/** Makes the pages of a table known by their keys, so that the browser's history can hold them. */
export function namePages<Table extends Record<string, AnyPage>>(table: Table): Table {
  for (const [name, entry] of Object.entries(table)) {
    entry.name = name;
    named.set(name, entry);
  }
  return table;
}

export const pageNamed = (name: string) => named.get(name);

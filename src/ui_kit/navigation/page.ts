import type { ReactNode } from 'react';

/** The props that every opened component receives besides its parameters. */
export interface PageExit<Result> {
  /** Closes the page, wherever it is in the stack, and returns the result to the caller of `push`. */
  close(result?: Result): void;
}

/**
 * The type of a page's component. Annotate components with it, so that the table of pages knows their
 * parameters and results. Inferring them would be circular, since components use the table.
 */
export type PageView<Params = object, Result = void> = (props: Params & PageExit<Result>) => ReactNode;

/**
 * - `page` slides in and hides what is below it.
 * - `sheet` and `dialog` are shown over a dimmed barrier that closes them.
 * - `overlay` has no frame: menus and viewers bring their own barrier and animation.
 */
export type PageKind = 'page' | 'sheet' | 'dialog' | 'overlay';

export interface Page<Params = object, Result = void> {
  readonly kind: PageKind;
  readonly load: () => PageView<Params, Result> | Promise<PageView<Params, Result>>;
  /** Set for pages in the table. Only these can be reopened after a reload. */
  name?: string;
}

// biome-ignore lint/suspicious/noExplicitAny: the stack contains pages with any parameters and results
export type AnyPage = Page<any, any>;

/** Makes the argument optional for pages without required parameters. */
export type ParamsOf<Params> = object extends Params ? [params?: Params] : [params: Params];

/** Defines a page. Its code is loaded once. */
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

/** Loads a page's code in advance. Opening the page retries a failed load. */
export async function preload(page: AnyPage): Promise<void> {
  await Promise.resolve(page.load()).catch(() => undefined);
}

const named = new Map<string, AnyPage>();

/** Names the pages of a table by their keys, so that the browser's history can refer to them. */
export function namePages<Table extends Record<string, AnyPage>>(table: Table): Table {
  for (const [name, entry] of Object.entries(table)) {
    entry.name = name;
    named.set(name, entry);
  }
  return table;
}

export const pageNamed = (name: string) => named.get(name);

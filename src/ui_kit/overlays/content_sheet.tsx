import { observer } from 'mobx-react-lite';
import type { ReactNode } from 'react';
import { type PageView, page, push } from '../navigation';
import { SheetFrame, type SheetFrameProps } from './sheet_frame';

interface ContentSheetParams<Result> extends Omit<SheetFrameProps, 'children'> {
  /** Renders the content, which can close the sheet with a result. */
  body: (close: (result?: Result) => void) => ReactNode;
}

const ContentSheet: PageView<ContentSheetParams<unknown>, unknown> = observer(({ body, close, ...frame }) => (
  <SheetFrame {...frame}>{body(close)}</SheetFrame>
));

const contentSheet = page(() => ContentSheet, 'sheet');

/** Opens a sheet with any content and resolves with its result. */
export function showContentSheet<Result = void>(params: ContentSheetParams<Result>) {
  return push(contentSheet, params as ContentSheetParams<unknown>) as Promise<Result | undefined>;
}

import { observer } from 'mobx-react-lite';
import type { ReactNode } from 'react';
import { type PageView, page, push } from '../navigation';
import { SheetFrame, type SheetFrameProps } from './sheet_frame';

interface ContentSheetParams<Result> extends Omit<SheetFrameProps, 'children'> {
  /** Draws the content, which closes the sheet with its answer. */
  body: (close: (result?: Result) => void) => ReactNode;
}

const ContentSheet: PageView<ContentSheetParams<unknown>, unknown> = observer(({ body, close, ...frame }) => (
  <SheetFrame {...frame}>{body(close)}</SheetFrame>
));

const contentSheet = page(() => ContentSheet, 'sheet');

/** Opens a sheet around any content and resolves with what the content closes it with. */
export function showContentSheet<Result = void>(params: ContentSheetParams<Result>) {
  return push(contentSheet, params as ContentSheetParams<unknown>) as Promise<Result | undefined>;
}

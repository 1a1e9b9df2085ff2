import { StillToCome } from '../navigation/unbuilt_page';
import type { TabPage } from './tab_page';

/** A tab whose page has yet to come. */
export const unbuiltTab =
  (title: string): TabPage =>
  ({ bottomSpace }) => (
    <div className="flex h-full flex-col pt-safe" style={{ paddingBottom: bottomSpace }}>
      <h1 className="flex min-h-56 items-center px-16 text-22 font-black">{title}</h1>
      <StillToCome />
    </div>
  );

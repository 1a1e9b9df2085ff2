export { loadWhileSearching } from './load_while_searching';
export { PagedList, pagesByCursor } from './paged_list';
export { ScreenScope } from './screen_scope';
export { ShownRecord } from './shown_record';
export { useScreen } from './use_screen';

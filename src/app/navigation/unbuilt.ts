import { page } from '@/ui_kit/navigation';

/**
 * A page of the table that has no component yet. It opens a plain page that says so, and its parameters
 * and result already hold for everybody who opens it.
 */
export const unbuilt = <Params extends object = object, Result = void>(title: string) =>
  page<Params, Result>(() => import('./unbuilt_page').then(({ unbuiltPage }) => unbuiltPage(title)));

import { pages } from '@/app/navigation/pages';
import { pushWhenReady } from '@/ui_kit/navigation';
import { providerCentreStore } from './provider_centre_store';
import type { SetupTask } from './provider_rules';

/** Opens the editor for a part of the home page, with the newest data. */
export function openHomeEditor(part: SetupTask['key']): Promise<unknown> {
  const { loadCurrent } = providerCentreStore;
  if (part === 'tags')
    return pushWhenReady(pages.tagsEditor, async () => ({ shop: (await loadCurrent()).shop }));
  if (part === 'skill') {
    return pushWhenReady(pages.skillsEditor, async () => {
      const { profile } = await loadCurrent();
      return profile && { profile };
    });
  }
  return pushWhenReady(pages.providerPageEditor, async () => {
    const { profile, authorizations, shop } = await loadCurrent();
    return (
      profile && { profile, authorizations, shop, tab: part === 'media' ? ('images' as const) : undefined }
    );
  });
}

import { pages } from '@/app/navigation/pages';
import { push, pushWhenReady } from '@/ui_kit/navigation';
import { showErrorToast, showWarningToast } from '@/ui_kit/overlays/toasts';
import type { WebContainerParams } from '../web/container_params';
import { isAllowedRestrictedAddress, normalizeWebLink } from '../web/links';
import { type MiniProgramEntry, requestLaunchUrl } from './mini_program_catalogue';
import { miniProgramRecords } from './mini_program_records';

/** The ids of the workbenches, which are pages of the app. The backend lists them for staff only. */
const HR_WORKBENCH = '2092000000000000001';
const ORDER_WORKBENCH = '2092000000000000002';

export function launchMiniProgram(entry: MiniProgramEntry) {
  const { entryType, appId, requiresLaunchTicket, id, title, url } = entry;
  if (entryType === 'app') return openOwnPage(entry, appId);
  if (!requiresLaunchTicket) return openWebProgram(entry, url, false);
  if (id === HR_WORKBENCH) {
    recordVisit(entry, 'staff_hr_workbench');
    return push(pages.hrWorkbench, { title });
  }
  if (id === ORDER_WORKBENCH) {
    recordVisit(entry, 'staff_order_workbench');
    return push(pages.staffOrders, { title });
  }
  return pushWhenReady(pages.webContainer, async () => {
    const launchUrl = await requestLaunchUrl(id);
    return containerParams(entry, launchUrl, true);
  }).catch(showErrorToast);
}

function openOwnPage(entry: MiniProgramEntry, appId: string) {
  if (appId !== 'favorites' && appId !== 'weather') return showWarningToast('该内置小程序暂未支持');
  recordVisit(entry, appId);
  return appId === 'weather' ? push(pages.weather, { title: entry.title }) : push(pages.favourites);
}

function openWebProgram(entry: MiniProgramEntry, url: string, restricted: boolean) {
  const params = containerParams(entry, url, restricted);
  return params && push(pages.webContainer, params);
}

/** Returns undefined and shows a toast if the URL is not allowed. */
function containerParams(
  { id, title, icon, description }: MiniProgramEntry,
  address: string,
  restricted: boolean,
): WebContainerParams | undefined {
  const url = normalizeWebLink(address);
  if (!url) showWarningToast('小程序地址无效');
  else if (restricted && !isAllowedRestrictedAddress(url)) {
    showWarningToast('受限小程序仅支持 HTTPS 或私有局域网 HTTP');
  } else {
    const launchId = restricted ? id : undefined;
    return { url, title, miniProgram: { icon, description, restricted, launchId } };
  }
  return undefined;
}

const recordVisit = ({ title, icon, description }: MiniProgramEntry, name: string) =>
  miniProgramRecords.put(`miniapp.${name}`, { title, icon, description });

import { callApi, requireJsonObject } from '@/core/network';
import { sharedCopy } from '@/core/storage/device_copy';
import { isJsonObject, type JsonObject, readFlag, textOf, textsIn, valueIn } from '@/core/values/readers';

/** The contacts of customer service, and the footer of the help page. */
export interface ServiceContactInfo {
  servicePhone: string;
  serviceEmail: string;
  serviceWeChat: string;
  serviceQQ: string;
  serviceWorkTime: string;
  /** The URL of the help centre. */
  serviceUrl: string;
  feedbackDisabled: boolean;
  feedbackTips: string;
  footerIcpText: string;
  footerIcpUrl: string;
  footerCopyrightText: string;
}

const readServiceContactInfo = (json: JsonObject): ServiceContactInfo => ({
  ...textsIn(json, 'servicePhone', 'serviceEmail', 'serviceWeChat', 'serviceWorkTime', 'serviceUrl'),
  ...textsIn(json, 'feedbackTips', 'footerIcpText', 'footerIcpUrl', 'footerCopyrightText'),
  serviceQQ: textOf(valueIn(json, 'serviceQQ', 'serviceQq')),
  feedbackDisabled: readFlag(json.feedbackDisabled),
});

const copy = sharedCopy(
  'app_contact_info_v1',
  (stored) => (isJsonObject(stored) ? readServiceContactInfo(stored) : undefined),
  10 * 60_000,
);

/** Cached for ten minutes. */
export async function fetchServiceContacts({ forceRefresh = false } = {}): Promise<ServiceContactInfo> {
  const known = forceRefresh ? undefined : copy.read();
  if (known) return known;
  const contacts = await callApi('GET', '/app/setting/contact', '获取服务支持', {
    withAuth: false,
    read: (data) => readServiceContactInfo(requireJsonObject(data)),
  });
  copy.keep(contacts);
  return contacts;
}

export const cachedServiceContacts = copy.read;

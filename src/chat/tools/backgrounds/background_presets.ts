import { callApi } from '@/core/network';
import { readObjects } from '@/core/values/list_readers';
import { isWebAddress, textsIn } from '@/core/values/readers';

export interface ChatBackgroundPreset {
  id: string;
  url: string;
}

export const fetchChatBackgroundPresets = () =>
  callApi('GET', '/app/chatBackground/presets', '加载聊天背景', {
    read: (data) =>
      readObjects(data, (json) => textsIn(json, 'id', 'url')).filter(({ url }) => isWebAddress(url)),
  });

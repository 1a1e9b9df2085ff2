/*
 * Turns load faults and HTTP error statuses into messages for the user.
 */
import type { LoadFault } from '@/platform/web_frame/load_fault';

/**
 * The `Record` type makes a new `LoadFault` without a message a compile error.
 */
const FAULT_MESSAGES: Record<LoadFault, string> = {
  offline: '设备网络未连接',
  insecure: '该页面不支持安全连接',
  unreachable: '无法连接到服务器',
  refused: '该页面不存在，或不支持在应用内打开',
  timeout: '连接超时，请稍后重试',
  download: '这是下载文件，可能已开始下载',
};

export const loadFaultMessage = (fault: LoadFault) => FAULT_MESSAGES[fault];

export function httpErrorMessage(status: number): string {
  if (status === 429) return '请求过于频繁，请稍后重试';
  return `${reasonOf(status)}（HTTP ${status}）`;
}

function reasonOf(status: number) {
  if (status === 401 || status === 403) return '无权访问该页面';
  if (status === 404) return '页面不存在';
  if (status === 408) return '请求超时';
  // For example, 503 blames the web service, while 410 gets the general message.
  return status >= 500 ? '网页服务暂时不可用' : '页面加载失败';
}

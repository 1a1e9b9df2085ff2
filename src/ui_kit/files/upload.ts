import { ApiError, callApi, requireJsonObject, runApiTask } from '@/core/network';
import { textOf } from '@/core/values/readers';
import type { LocalFile } from '@/platform/files';
import { formatByteSize } from '../theme/size_text';

/** A stored file. Forms send its `ossId`, and pages show its `url`. */
export interface UploadResult {
  url: string;
  fileName: string;
  ossId: string;
}

const TIMEOUT = 120_000;

/**
 * Uploads a file. If it has more than `maxBytes` (0 for no limit), throws `tooLarge` ("单张图片不能超过 5MB") and its
 * size.
 */
export function uploadFile(
  file: LocalFile,
  maxBytes: number,
  tooLarge: string,
  onProgress?: (fraction: number) => void,
): Promise<UploadResult> {
  return runApiTask('上传', async () => {
    await file.requireReadable();
    if (maxBytes > 0 && file.size > maxBytes) {
      throw new ApiError(`${tooLarge}，当前 ${formatByteSize(file.size)}`);
    }
    const body = new FormData();
    body.append('file', file);
    return callApi('POST', '/app/resource/oss/upload', '上传', {
      ifLost: 'fail',
      body,
      timeout: TIMEOUT,
      onProgress: onProgress && ((sent, total) => onProgress(total > 0 ? Math.min(1, sent / total) : 0)),
      read: readUploadResult,
    });
  });
}

function readUploadResult(data: unknown): UploadResult {
  const json = requireJsonObject(data, '上传接口 data 格式异常');
  const result = { url: textOf(json.url), fileName: textOf(json.fileName), ossId: textOf(json.ossId) };
  if (!result.url || !result.ossId) throw new ApiError('上传接口返回缺少 url/ossId');
  return result;
}

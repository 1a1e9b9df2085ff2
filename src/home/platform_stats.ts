import { makeAutoObservable } from 'mobx';
import { callApi, requireJsonObject } from '@/core/network';
import { sharedCopy } from '@/core/storage/device_copy';
import { objectOf, textOr } from '@/core/values/readers';
import { singleFlight } from '@/core/values/tasks';

/** Formatted for display. */
export interface PlatformStats {
  certifiedCount: string;
  averageRating: string;
  completedCount: string;
  completionRate: string;
}

const copy = sharedCopy<{ value: PlatformStats; savedAt?: number }>('provider_list_display_v1', (stored) => ({
  value: readPlatformStats(objectOf(stored).value),
}));

/** The platform's figures above the list of providers, cached on the device. */
export class PlatformStatsService {
  current = copy.read()?.value;

  constructor() {
    makeAutoObservable(this, {}, { autoBind: true, deep: false });
  }

  /** Keeps `current` if it fails. */
  readonly refresh = singleFlight(async () => {
    const config = await callApi('GET', '/app/providers/list-display', '获取大神列表展示配置', {
      read: readPlatformStats,
    });
    this.current = config;
    copy.keep({ value: config, savedAt: Date.now() });
    return config;
  });
}

export const platformStats = new PlatformStatsService();

function readPlatformStats(data: unknown): PlatformStats {
  const json = requireJsonObject(data, '展示配置格式异常');
  return {
    certifiedCount: textOr(json.certifiedCount, '--'),
    averageRating: textOr(json.averageRating, '--'),
    completedCount: textOr(json.completedCount, '--'),
    completionRate: textOr(json.completionRate, '--'),
  };
}

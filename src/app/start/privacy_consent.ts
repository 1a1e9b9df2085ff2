import { globalCache } from '@/core/storage/cache_store';

const KEY = 'privacy_consent_v1';

/** Whether the user has accepted the privacy policy on this device. False if the storage cannot be read. */
export function hasPrivacyConsent(): boolean {
  try {
    return globalCache.readText(KEY) === 'granted';
  } catch {
    return false;
  }
}

export const savePrivacyConsent = () => globalCache.write(KEY, 'granted');

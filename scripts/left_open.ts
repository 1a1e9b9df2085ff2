import { BackgroundRetries } from '@/core/values/background_retries';
import { ChatClient } from '@/platform/chat_sdk/client';
import { ScreenScope } from '@/ui_kit/screen_model';

/** Collects the objects on which `method` was called. */
function collect<T extends object>({ prototype }: { prototype: T }, method: keyof T): Set<T> {
  const used = new Set<T>();
  const original = prototype[method] as (...args: unknown[]) => unknown;
  Object.assign(prototype, {
    [method](this: T, ...args: unknown[]) {
      used.add(this);
      return original.apply(this, args);
    },
  });
  return used;
}

const scopes = collect(ScreenScope, 'onClose');
const retries = collect(BackgroundRetries, 'schedule');
const chatClients = collect(ChatClient, 'start');

/** Closes the timers, listeners and chat connections that a test file has left open. */
export function closeLeftOpen() {
  for (const scope of scopes) scope.close();
  for (const retry of retries) retry.clear();
  for (const client of chatClients) client.leave();
  for (const used of [scopes, retries, chatClients]) used.clear();
}

import { askPayApp, type PayOutcome } from '../../sandbox/wallet/payments/pay_apps';
import type { World } from '../../sandbox/world';

/** For tests: a phone with payment apps, which pay everything unless `control.payApps` says otherwise. */
export function holdPhone(world: World): void {
  globalThis.nativeShell = {
    async call(channel, method, args) {
      const call = { channel, method, args: args as object, outcome: 'paid' as PayOutcome };
      const reply = askPayApp(world, call);
      if (!reply) throw { code: 'no_handler' };
      for (const event of reply.events ?? []) {
        setTimeout(() => callApp(event.channel, event.method, event.args), event.afterMs);
      }
      return 'answer' in reply ? reply.answer : new Promise(() => {});
    },
  };
}

/** For tests: the phone never answers this method until the returned function is called. */
export function silencePhone(silent: string): () => void {
  const { call } = nativeShell!;
  nativeShell!.call = (channel, method, args) =>
    method === silent ? new Promise(() => {}) : call(channel, method, args);
  return () => {
    nativeShell!.call = call;
  };
}

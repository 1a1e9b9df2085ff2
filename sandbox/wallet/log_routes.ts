import { type Call, pageOf, type Routes, refuse } from '../routes';
import { timeText } from '../world';
import { beansOf, type LogType, yuanText } from './books';
import { type Entry, ledgerIn } from './ledger';

/** The categories that the app can filter by. */
const categories = new Map(
  Object.entries<(type: LogType) => boolean>({
    recharge: (type) => type === 'wallet_recharge' || type === 'income_transfer_in',
    withdraw: () => false,
    service_order: (type) => /^provider_(order|dispute)_/i.test(type) && type !== 'provider_order_reward',
    deposit: (type) => type.startsWith('provider_deposit_'),
    member: (type) => type === 'member_order',
    premium_id: (type) => type === 'premium_id_purchase',
    gift_send: (type) => type === 'gift_send',
    gift_receive: (type) => type === 'gift_receive',
  }),
);

export const logRoutes: Routes = {
  'GET /app/wallet/balance/logs': (call) => pageOf(chosenLogs(call).map(logRecord), call),

  'GET /app/wallet/balance/logs/:id': ({ world, me, param }) => {
    const entries = ledgerIn(world).entriesOf(beansOf(me));
    const entry = entries.find(({ id }) => id === param('id')) ?? refuse('流水不存在');
    const { counterpart, fields = [], picture = '' } = entry;
    return {
      log: logRecord(entry),
      counterpart: counterpart && {
        role: counterpart.role,
        nickname: counterpart.account.nickname,
        avatar: counterpart.account.avatar,
      },
      fields,
      imageUrl: picture,
    };
  },
};

/** Newest first. */
function chosenLogs({ world, me, text }: Call): Entry[] {
  const isChosen = ({ type, cents, at }: Entry) =>
    (!text('direction') || text('direction') === (cents < 0 ? 'out' : 'in')) &&
    (categories.get(text('category'))?.(type) ?? true) &&
    timeText(at) >= text('beginTime');
  return ledgerIn(world).entriesOf(beansOf(me)).filter(isChosen).reverse();
}

const logRecord = ({ id, type, cents, before, after, at, bizId = '', title = '', remark = '' }: Entry) => ({
  id,
  changeAmount: yuanText(cents),
  beforeBalance: yuanText(before),
  afterBalance: yuanText(after),
  bizType: type,
  bizId,
  title,
  remark,
  createTime: timeText(at),
});

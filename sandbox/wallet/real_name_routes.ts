/*
 * Takes a wallet from unopened to active by checking the owner's real name and ID card. Opening
 * moves it to "1", and a submission then either waits in review or goes straight to `decide`,
 * depending on the wallet rules. `reviewRealName` ends a waiting review through the same `decide`.
 * An approval also forces youth mode on the account if the ID card shows a minor.
 */
import type { Account } from '../accounts';
import { accountWith } from '../control';
import { type Routes, refuse } from '../routes';
import type { World } from '../world';
import { youthModeIn } from '../youth_mode/youth_mode';
import { walletRulesIn } from './rules';
import { walletsIn } from './wallets';

export const realNameRoutes: Routes = {
  'POST /app/wallet/open': ({ world, me }) => {
    const wallet = walletsIn(world).of(me);
    // A repeated call leaves a wallet that is further along as it is.
    if (wallet.status === '0') wallet.status = '1';
  },

  'POST /app/wallet/kyc/submit': ({ world, me, text }) => {
    const wallet = walletsIn(world).of(me);
    // A rejected wallet is back at "1", so the user can submit again.
    if (wallet.status !== '1' || !me.fundPasswordHash) refuse('请先开通钱包并设置资金密码');
    const [realName, idCard] = [text('realName'), text('idCard')];
    if (!realName || !/^\d{17}[\dX]$/.test(idCard)) refuse('实名信息不完整');
    const { kycPhotoRequired, kycRejectReason } = walletRulesIn(world);
    if (kycPhotoRequired && !(text('idCardFrontOss') && text('idCardBackOss'))) refuse('请上传身份证照片');
    Object.assign(wallet, { realName, idCard });
    if (kycPhotoRequired) Object.assign(wallet, { status: '2', kycStatus: '0' });
    else decide(world, me, kycRejectReason);
    // `decide` changes this same wallet object, so its verdict is already in the answer.
    return { status: wallet.kycStatus, message: wallet.rejectReason };
  },
};

export function reviewRealName(world: World, { phone, reject = '' }: { phone: string; reject?: string }) {
  decide(world, accountWith(world, phone), reject);
}

/**
 * Approves the real name if there is no reason to reject it. After a rejection, the wallet still has to be
 * opened.
 */
function decide(world: World, account: Account, rejectReason: string) {
  const wallet = walletsIn(world).of(account);
  if (rejectReason) {
    Object.assign(wallet, { status: '1', kycStatus: '2', rejectReason });
    return;
  }
  Object.assign(wallet, { status: '3', kycStatus: '1', rejectReason: '' });
  if (isUnder18(world, wallet.idCard)) {
    Object.assign(youthModeIn(world).guardOf(account), { forced: true, enabled: true });
  }
}

function isUnder18(world: World, idCard: string): boolean {
  const [year, month, day] = [idCard.slice(6, 10), idCard.slice(10, 12), idCard.slice(12, 14)].map(Number);
  // Months count from 0 here. Someone born on 20080305 turns 18 at midnight on 2026-03-05, and
  // from that moment no longer counts as under 18.
  return new Date(year! + 18, month! - 1, day!).getTime() > world.now();
}

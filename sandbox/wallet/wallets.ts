/*
 * Keeps one wallet per account in each world. The demo accounts start with an active wallet, while
 * others get an unopened one when it is first asked for. Routes change the wallets directly, and
 * `checkWallet` guards actions that need an active one.
 */
import { type Account, accountsIn, demoPhones } from '../accounts';
import { refuse } from '../routes';
import { type World, worldPart } from '../world';

interface Wallet {
  /** "0" not opened, "1" waiting for the real name, "2" in review, "3" active, "4" frozen. */
  status: '0' | '1' | '2' | '3' | '4';
  /** "" none, "0" in review, "1" approved, "2" rejected. */
  kycStatus: '' | '0' | '1' | '2';
  realName: string;
  idCard: string;
  rejectReason: string;
}

const realNames = {
  [demoPhones.buyer]: '陈家豪',
  [demoPhones.provider]: '沈南枝',
  [demoPhones.secondProvider]: '周野',
  [demoPhones.orderService]: '林思语',
  [demoPhones.hr]: '吴慧',
};

class Wallets {
  private readonly byAccount = new Map<string, Wallet>();

  /**
   * Returns the stored object itself, so changes by the caller last without being written back.
   */
  of({ id }: Account): Wallet {
    const wallet = this.byAccount.get(id) ?? {
      status: '0',
      kycStatus: '',
      realName: '',
      idCard: '',
      rejectReason: '',
    };
    this.byAccount.set(id, wallet);
    return wallet;
  }
}

export const walletsIn = worldPart((world) => {
  const wallets = new Wallets();
  for (const [phone, realName] of Object.entries(realNames)) {
    const account = accountsIn(world).withPhone(phone)!;
    // The ID card stays empty for these accounts, although they count as approved.
    Object.assign(wallets.of(account), { status: '3', kycStatus: '1', realName } satisfies Partial<Wallet>);
  }
  return wallets;
});

/** Refuses if the wallet is not active. */
export function checkWallet(world: World, account: Account) {
  if (walletsIn(world).of(account).status !== '3') refuse('钱包未激活');
}

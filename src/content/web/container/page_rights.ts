import { type LentDevice, lendDevices } from '@/platform/web_frame/lend_devices';
import type { ScreenScope } from '@/ui_kit/screen_model';
import { authorizationStore, type WebPermission } from '../permissions/authorization_store';
import { type AskingPage, requestWebPermissions } from '../permissions/request_permissions';

/** Whoever was refused this often without having it remembered is not asked about again. */
const MOST_REFUSALS = 3;

const lendable = ['camera', 'microphone', 'location'] as const satisfies readonly WebPermission[];

interface Loan {
  origin: string;
  devices: readonly LentDevice[];
  /** The user did not only agree, he had the answer remembered. */
  isRemembered: boolean;
  frame: HTMLIFrameElement;
}

/** What the user lets the pages of one tab do, for as long as each of them stands. */
export class PageRights {
  private isAsking = false;
  private refusals = 0;
  private loans: Loan[] = [];
  /** Another page has come since. */
  private visits = 0;

  constructor(
    private readonly page: Omit<AskingPage, 'host'>,
    /** The origin that `page` introduces. Others, to which its links lead, do not ask in its name. */
    private readonly home: string | undefined,
    scope: ScreenScope,
  ) {
    scope.own(this.end);
    // A covered page must not go on filming or listening.
    scope.listen(page.isShown, this.end);
    scope.listen(() => authorizationStore.list(page.scope), this.followDecisions);
  }

  /** One question at a time: a page that asks during another one is refused, unless the answer is known. */
  async request(permissions: readonly WebPermission[], origin: string): Promise<boolean> {
    const host = hostOf(origin);
    const name = origin === this.home ? {} : { title: undefined, description: undefined };
    const page = { ...this.page, ...name, host };
    const rules = authorizationStore.rulesFor(host, page.scope);
    if (permissions.every((permission) => rules[permission] === 'allow')) {
      return requestWebPermissions(page, permissions);
    }
    if (this.isAsking || this.refusals >= MOST_REFUSALS) return false;
    const disturbs = page.isShown() && permissions.every((permission) => rules[permission] !== 'deny');
    this.isAsking = true;
    try {
      const isAllowed = await requestWebPermissions(page, permissions);
      if (!isAllowed && disturbs) this.refusals++;
      return isAllowed;
    } finally {
      this.isAsking = false;
    }
  }

  /** Gives the name of the frame that may use the devices, if the user agrees and the page still stands then. */
  async lend(wanted: readonly unknown[], origin: string): Promise<string | undefined> {
    const devices = lendable.filter((device) => wanted.includes(device));
    const { visits } = this;
    // Documents without an origin, as of "data:", have nobody to borrow for them.
    if (
      !devices.length ||
      !hostOf(origin) ||
      !(await this.request(devices, origin)) ||
      visits !== this.visits
    )
      return undefined;
    // A page may ask for its place every second.
    const known = this.loans.find((loan) => loan.origin === origin && loan.devices.join() === devices.join());
    if (known) return known.frame.name;
    const frame = await lendDevices(devices, origin);
    if (visits !== this.visits) {
      frame.remove();
      return undefined;
    }
    this.loans.push({ origin, devices, frame, isRemembered: this.isStillAllowed(origin, devices, true) });
    return frame.name;
  }

  /** The page is gone, and what it was lent goes too. */
  readonly end = () => {
    this.visits++;
    for (const { frame } of this.loans) frame.remove();
    this.loans = [];
  };

  /** A right that the user takes back ends at once, also while the camera runs. */
  private readonly followDecisions = () => {
    this.loans = this.loans.filter(({ origin, devices, frame, isRemembered }) => {
      const stays = this.isStillAllowed(origin, devices, isRemembered);
      if (!stays) frame.remove();
      return stays;
    });
  };

  private isStillAllowed(origin: string, devices: readonly LentDevice[], isRemembered: boolean) {
    const rules = authorizationStore.rulesFor(hostOf(origin), this.page.scope);
    return devices.every((device) => (isRemembered ? rules[device] === 'allow' : rules[device] !== 'deny'));
  }

  /** The user loaded the page anew, so it may ask anew. */
  forgetRefusals() {
    this.refusals = 0;
  }
}

const hostOf = (origin: string) => URL.parse(origin)?.hostname ?? '';

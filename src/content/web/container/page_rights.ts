import {
  type DelegatedDevice,
  type DelegatedFrame,
  delegateDevices,
} from '@/platform/web_frame/lend_devices';
import type { ScreenScope } from '@/ui_kit/screen_model';
import { authorizationStore, type WebPermission } from '../permissions/authorization_store';
import { type AskingPage, requestWebPermissions } from '../permissions/request_permissions';

/** After this many refusals that were not remembered, further requests are refused without a prompt. */
const MAX_REFUSALS = 3;

const lendable = ['camera', 'microphone', 'location'] as const satisfies readonly WebPermission[];

interface Loan {
  origin: string;
  devices: readonly DelegatedDevice[];
  /** The user chose to remember the decision. */
  isRemembered: boolean;
  frame: DelegatedFrame;
}

/** The permissions of the pages in one tab. They end when the page changes. */
export class PageRights {
  private isAsking = false;
  private refusals = 0;
  private loans: Loan[] = [];
  /** Incremented when the page changes, to detect it after a prompt. */
  private visits = 0;

  constructor(
    private readonly page: Omit<AskingPage, 'host'>,
    /** The origin that `page` describes. Other origins must not use its title in a prompt. */
    private readonly home: string | undefined,
    scope: ScreenScope,
  ) {
    scope.onClose(this.end);
    // A covered page must not keep the camera or microphone.
    scope.listen(page.isShown, this.end);
    scope.listen(() => authorizationStore.list(page.scope), this.followDecisions);
  }

  /** Shows one prompt at a time. Requests during a prompt are refused, unless already allowed. */
  async request(permissions: readonly WebPermission[], origin: string): Promise<boolean> {
    const host = hostOf(origin);
    const name = origin === this.home ? {} : { title: undefined, description: undefined };
    const page = { ...this.page, ...name, host };
    const rules = authorizationStore.rulesFor(host, page.scope);
    if (permissions.every((permission) => rules[permission] === 'allow')) {
      return requestWebPermissions(page, permissions);
    }
    if (this.isAsking || this.refusals >= MAX_REFUSALS) return false;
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

  /** Returns the name of a frame with access to the devices, if the user agrees and the page is still open. */
  async lend(wanted: readonly unknown[], origin: string): Promise<string | undefined> {
    const devices = lendable.filter((device) => wanted.includes(device));
    // Documents without an origin, such as "data:" URLs, cannot use devices.
    if (!devices.length || !hostOf(origin)) return undefined;
    const { visits } = this;
    if (!(await this.request(devices, origin)) || visits !== this.visits) return undefined;
    // Reuses the frame, because a page may request its location every second.
    const known = this.loans.find((loan) => loan.origin === origin && loan.devices.join() === devices.join());
    if (known) return known.frame.name;
    const frame = delegateDevices(devices, origin);
    this.loans.push({ origin, devices, frame, isRemembered: this.isStillAllowed(origin, devices, true) });
    return frame.name;
  }

  /** Revokes all devices when the page goes away. */
  readonly end = () => {
    this.visits++;
    for (const { frame } of this.loans) frame.revoke();
    this.loans = [];
  };

  /** Revoking a permission takes effect at once, even while the camera is running. */
  private readonly followDecisions = () => {
    this.loans = this.loans.filter(({ origin, devices, frame, isRemembered }) => {
      const stays = this.isStillAllowed(origin, devices, isRemembered);
      if (!stays) frame.revoke();
      return stays;
    });
  };

  private isStillAllowed(origin: string, devices: readonly DelegatedDevice[], isRemembered: boolean) {
    const rules = authorizationStore.rulesFor(hostOf(origin), this.page.scope);
    return devices.every((device) => (isRemembered ? rules[device] === 'allow' : rules[device] !== 'deny'));
  }

  /** Called when the user reloads the page, which may then ask again. */
  forgetRefusals() {
    this.refusals = 0;
  }
}

const hostOf = (origin: string) => URL.parse(origin)?.hostname ?? '';

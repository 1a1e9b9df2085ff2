import { worldPart } from '../world';

interface Device {
  accountId: string;
  deviceId: string;
  platform: string;
  pushProvider: string;
  token: string;
}

class Devices {
  private readonly byId = new Map<string, Device>();
  /** The badge on the app icon, by account. */
  readonly badges = new Map<string, number>();

  /** A device belongs to the account that signed in last. */
  register(device: Device) {
    this.byId.set(device.deviceId, device);
  }

  remove(accountId: string, deviceId: string) {
    if (this.byId.get(deviceId)?.accountId === accountId) this.byId.delete(deviceId);
  }

  of(accountId: string): Device[] {
    return [...this.byId.values()].filter((device) => device.accountId === accountId);
  }
}

export const devicesIn = worldPart(() => new Devices());

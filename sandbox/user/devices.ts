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
  /** The number on the app's icon, by account. */
  readonly badges = new Map<string, number>();

  /** A phone belongs to whoever signed in there last. */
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

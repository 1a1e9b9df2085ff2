import { makeAutoObservable, reaction } from 'mobx';
import { connectivity, isConnected } from '@/platform/connectivity';
import { lifecycle } from '@/platform/lifecycle';
import { reprobeOrigins } from './origins';

/** Going from Wi-Fi to mobile data reports several changes in a row. */
const SETTLING_TIME = 250;

const availabilityNow = () => (isConnected() ? 'online' : 'offline');

/** Whether the device has a connection, which does not say that the backend can be reached. */
class NetworkMonitor {
  availability: 'online' | 'offline' = availabilityNow();

  constructor() {
    makeAutoObservable(this, {}, { autoBind: true });
  }

  /** Start-up calls this once. It has just begun to look for the best way to the backend by itself. */
  start() {
    reaction(() => connectivity.kinds, this.checkConnectivity, { delay: SETTLING_TIME });
    reaction(
      () => lifecycle.state === 'resumed',
      (isResumed) => isResumed && this.checkConnectivity(),
    );
  }

  /** Looks afresh, also for the best way to the backend. */
  checkConnectivity() {
    this.availability = availabilityNow();
    if (this.availability === 'online') void reprobeOrigins();
    return this.availability;
  }
}

export const networkMonitor = new NetworkMonitor();

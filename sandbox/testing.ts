import { type Sandbox, serveSandbox } from './server';

/** A sandbox of its own on a free port. Close it with `stop()`. */
export const startSandbox = (): Promise<Sandbox> => serveSandbox(0);

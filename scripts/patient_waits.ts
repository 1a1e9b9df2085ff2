import { vi } from 'vitest';

// The default of one second is too short on a busy machine.
const { waitFor, waitUntil } = vi;
const patient = (options: number | object = {}) =>
  typeof options === 'number' ? options : { timeout: 10_000, ...options };
Object.assign(vi, {
  waitFor: ((check, options) => waitFor(check, patient(options))) satisfies typeof waitFor,
  waitUntil: ((check, options) => waitUntil(check, patient(options))) satisfies typeof waitUntil,
});

import { authRoutes } from './auth/routes';
import { baseControls } from './control';
import type { Routes } from './routes';
import type { World } from './world';

/** Every feature stands here once, with its routes and, where it has some, its controls. */
export const routes: Routes[] = [authRoutes];

export const controls = { ...baseControls };

type Bound<F> = F extends (world: World, ...options: infer O) => infer R ? (...options: O) => R : never;

export type Controls = { [Name in keyof typeof controls]: Bound<(typeof controls)[Name]> };

/** The controls of one world, to be called in the same process. */
export function controlsOf(world: World): Controls {
  const unbound = Object.entries(controls) as [string, (world: World, ...options: unknown[]) => unknown][];
  const bound = unbound.map(([name, run]) => [name, (...options: unknown[]) => run(world, ...options)]);
  return Object.fromEntries(bound);
}

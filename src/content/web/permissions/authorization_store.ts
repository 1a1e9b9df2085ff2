import { type JsonObject, objectOf } from '@/core/values/readers';
import { HostRecords } from '../host_records';

export const webPermissions = ['location', 'camera', 'microphone', 'album'] as const;
export type WebPermission = (typeof webPermissions)[number];
export type PermissionDecision = 'allow' | 'deny';
/** Mini programs have their own permissions, separate from web pages of the same host. */
export type AuthorizationScope = 'web' | 'miniProgram';

/** The stored decisions for a host. Permissions without one need a prompt. */
export type PermissionRules = Partial<Record<WebPermission, PermissionDecision>>;

function readRules(json: JsonObject): { rules: PermissionRules } {
  const stored = objectOf(json.rules);
  const known = webPermissions.filter((name) => stored[name] === 'allow' || stored[name] === 'deny');
  return { rules: Object.fromEntries(known.map((name) => [name, stored[name]])) };
}

const records = {
  web: new HostRecords('web_authorizations', readRules),
  miniProgram: new HostRecords('mini_authorizations', readRules),
};

export const authorizationStore = {
  list: (scope: AuthorizationScope) => records[scope].all,

  rulesFor: (host: string, scope: AuthorizationScope): PermissionRules =>
    records[scope].find(host)?.rules ?? {},

  setDecisions(
    host: string,
    scope: AuthorizationScope,
    permissions: readonly WebPermission[],
    decision: PermissionDecision,
  ) {
    const decided = Object.fromEntries(permissions.map((permission) => [permission, decision]));
    records[scope].put(host, { rules: { ...this.rulesFor(host, scope), ...decided } });
  },

  /** The user will be asked again. */
  clearDecision(host: string, scope: AuthorizationScope, permission: WebPermission) {
    const { [permission]: _, ...others } = this.rulesFor(host, scope);
    if (Object.keys(others).length) records[scope].put(host, { rules: others });
    else records[scope].remove(host);
  },

  delete: (host: string, scope: AuthorizationScope) => records[scope].remove(host),
};

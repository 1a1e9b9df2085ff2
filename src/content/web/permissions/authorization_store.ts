import { type JsonObject, objectOf } from '@/core/values/readers';
import { HostRecords } from '../host_records';

export const webPermissions = ['location', 'camera', 'microphone', 'album'] as const;
export type WebPermission = (typeof webPermissions)[number];
export type PermissionDecision = 'allow' | 'deny';
/** Mini programs are judged apart from the pages of the same host. */
export type AuthorizationScope = 'web' | 'miniProgram';

/** What the user decided for a host. Whatever has no rule is asked for each time. */
export type PermissionRules = Partial<Record<WebPermission, PermissionDecision>>;

function readRules(json: JsonObject): { rules: PermissionRules } {
  const stored = objectOf(json.rules);
  const known = webPermissions.filter((name) => stored[name] === 'allow' || stored[name] === 'deny');
  return { rules: Object.fromEntries(known.map((name) => [name, stored[name]])) };
}

/** What web pages and mini programs may use on this device. */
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

  /** From now on the user is asked again. */
  clearDecision(host: string, scope: AuthorizationScope, permission: WebPermission) {
    const { [permission]: _, ...others } = this.rulesFor(host, scope);
    if (Object.keys(others).length) records[scope].put(host, { rules: others });
    else records[scope].remove(host);
  },

  delete: (host: string, scope: AuthorizationScope) => records[scope].remove(host),
};

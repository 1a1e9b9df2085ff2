import { isAllowed, KelvaroPermission, requestPermissions } from '@/platform/permissions';
import { normalizeHost } from '../links';
import { type AuthorizationScope, authorizationStore, type WebPermission } from './authorization_store';
import { showPermissionPrompt } from './permission_prompt';
import { permissionLabels } from './permission_texts';

/** A page that requests permissions. */
export interface AskingPage {
  scope: AuthorizationScope;
  host: string;
  /** Only set for mini programs. */
  title?: string;
  description?: string;
  isShown: () => boolean;
  /** Shows the decision for a moment. */
  showNotice: (text: string) => void;
}

const ofSystem: Partial<Record<WebPermission, KelvaroPermission>> = {
  camera: KelvaroPermission.camera,
  microphone: KelvaroPermission.microphone,
  location: KelvaroPermission.locationWhenInUse,
};

/** Asks the user, unless they have already decided, and then the operating system. */
export async function requestWebPermissions(
  page: AskingPage,
  permissions: readonly WebPermission[],
): Promise<boolean> {
  if (!page.isShown()) return false;
  const rules = authorizationStore.rulesFor(page.host, page.scope);
  if (permissions.some((permission) => rules[permission] === 'deny')) return false;
  const isKnown = permissions.every((permission) => rules[permission] === 'allow');
  if (!isKnown && !(await askUser(page, permissions))) return false;
  return isAllowedBySystem(permissions);
}

async function askUser(page: AskingPage, permissions: readonly WebPermission[]): Promise<boolean> {
  const { scope, host, title = '', description } = page;
  const name = normalizeHost(host) || '网页';
  const answer = await showPermissionPrompt({ name, title, description, permissions });
  if (!answer) return false;
  const { allowed, remember } = answer;
  const what = permissions.map((one) => (one === 'location' ? '地理位置' : permissionLabels[one])).join('/');
  page.showNotice(`${allowed ? '已允许' : '已拒绝'} ${title.trim() || host} 访问 ${what}`);
  if (remember) {
    authorizationStore.setDecisions(host, scope, permissions, allowed ? 'allow' : 'deny');
  }
  return allowed;
}

async function isAllowedBySystem(permissions: readonly WebPermission[]): Promise<boolean> {
  const wanted = permissions.flatMap((permission) => ofSystem[permission] ?? []);
  if (!wanted.length) return true;
  return [...(await requestPermissions(wanted)).values()].every(isAllowed);
}

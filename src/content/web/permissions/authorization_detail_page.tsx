import { observer } from 'mobx-react-lite';
import { PageFrame } from '@/ui_kit/basics/page_frame';
import { SettingsGroupCard, SettingsNavRow } from '@/ui_kit/basics/settings_rows';
import { Tappable } from '@/ui_kit/basics/tappable';
import type { PageView } from '@/ui_kit/navigation';
import { showConfirmDialog } from '@/ui_kit/overlays/confirm_dialog';
import { showOptionSheet } from '@/ui_kit/overlays/option_sheet';
import { showSuccessToast, showWarningToast } from '@/ui_kit/overlays/toasts';
import AllowIcon from '~icons/ic/round-check-circle-outline';
import DeleteIcon from '~icons/ic/round-delete-outline';
import DenyIcon from '~icons/ic/round-do-not-disturb-alt';
import AskIcon from '~icons/ic/round-help-outline';
import { MiniProgramIcon } from '../../mini_programs/mini_program_icon';
import { type MiniProgramVisit, miniProgramRecords } from '../../mini_programs/mini_program_records';
import {
  type AuthorizationScope,
  authorizationStore,
  type WebPermission,
  webPermissions,
} from './authorization_store';
import { permissionIcons, permissionLabels } from './permission_texts';

interface DetailParams {
  host: string;
  scope: AuthorizationScope;
  /** The name and icon of the mini program. */
  program?: MiniProgramVisit;
}

/** The permissions of one host, with buttons to remove them. */
export const AuthorizationDetailPage: PageView<DetailParams> = observer(({ host, scope, program, close }) => {
  const rules = authorizationStore.rulesFor(host, scope);

  const deleteAuthorizations = async () => {
    const agrees = await showConfirmDialog({
      title: '删除授权记录',
      message: `删除后，${host} 下次使用相关能力时会重新询问。`,
      confirmLabel: '删除',
      danger: true,
      icon: DeleteIcon,
    });
    if (!agrees) return;
    authorizationStore.delete(host, scope);
    showSuccessToast('授权记录已删除');
    if (!program) close();
  };
  const deleteProgram = async () => {
    const agrees = await showConfirmDialog({
      title: '删除小程序记录',
      message: '将同时删除该小程序的访问记录和全部授权设置。',
      confirmLabel: '删除',
      danger: true,
      icon: DeleteIcon,
    });
    if (!agrees) return;
    authorizationStore.delete(host, scope);
    miniProgramRecords.remove(host);
    showSuccessToast('小程序记录已删除');
    close();
  };

  return (
    <PageFrame
      title={program?.title.trim() || host}
      className="scroll-y px-16 pt-8 pb-[calc(env(safe-area-inset-bottom,0px)+24px)]"
    >
      {program && (
        <MiniProgramHeaderCard host={host} program={program} hasRules={Object.keys(rules).length > 0} />
      )}
      <SettingsGroupCard>
        {webPermissions.map((permission) => (
          <SettingsNavRow
            key={permission}
            icon={permissionIcons[permission]}
            tint="var(--color-accent)"
            title={permissionLabels[permission]}
            trailingText={DECISION_TEXTS[rules[permission] ?? 'ask']}
            highlight={rules[permission] === 'allow' && 'success'}
            onTap={() => chooseAuthorization(host, scope, permission)}
          />
        ))}
      </SettingsGroupCard>
      <Tappable
        onTap={deleteAuthorizations}
        press="shrink"
        className="mt-20 h-48 w-full rounded-16 bg-danger/12 text-14 font-extrabold text-danger"
      >
        删除授权记录
      </Tappable>
      {program && (
        <Tappable
          onTap={deleteProgram}
          press="shrink"
          className="mt-12 h-48 w-full rounded-16 border border-danger/35 bg-surface text-14 font-extrabold text-danger"
        >
          删除小程序管理记录
        </Tappable>
      )}
    </PageFrame>
  );
});

const DECISION_TEXTS = { allow: '已允许', deny: '已拒绝', ask: '每次询问' };

const CHOICES = [
  { value: 'allow', title: '允许', icon: AllowIcon },
  { value: 'deny', title: '拒绝', icon: DenyIcon },
  { value: 'clear', title: '清除（下次再次询问）', icon: AskIcon },
] as const;

async function chooseAuthorization(host: string, scope: AuthorizationScope, permission: WebPermission) {
  const choice = await showOptionSheet({
    title: `设置${permissionLabels[permission]}授权`,
    options: CHOICES,
    selected: authorizationStore.rulesFor(host, scope)[permission],
  });
  if (!choice) return;
  if (choice === 'clear') authorizationStore.clearDecision(host, scope, permission);
  else authorizationStore.setDecisions(host, scope, [permission], choice);
  const { [permission]: kept } = authorizationStore.rulesFor(host, scope);
  if ((kept ?? 'clear') !== choice) return showWarningToast('无法保存到本机，请检查存储空间后重试');
  showSuccessToast(choice === 'clear' ? '已清除，下次将再次询问' : '授权设置已更新');
}

interface HeaderCardProps {
  host: string;
  program: MiniProgramVisit;
  hasRules: boolean;
}

const MiniProgramHeaderCard = ({ host, program, hasRules }: HeaderCardProps) => (
  <section className="mb-16 flex items-center gap-12 rounded-16 bg-surface p-14">
    <MiniProgramIcon url={program.icon} title={program.title || host} id={host} size={48} />
    <div className="min-w-0">
      <p className="truncate text-15 font-extrabold">{program.title.trim() || '小程序'}</p>
      <p className="mt-2 line-clamp-2 text-12 text-secondary">{program.description.trim() || '暂无简介'}</p>
      <p className={`mt-4 text-12 font-semibold ${hasRules ? 'text-tone tone-success' : 'text-tertiary'}`}>
        {hasRules ? '已存在授权记录' : '该小程序暂无授权记录'}
      </p>
    </div>
  </section>
);

import { observer } from 'mobx-react-lite';
import { useEffect } from 'react';
import { Tappable } from '@/ui_kit/basics/tappable';
import ChevronIcon from '~icons/ic/round-chevron-right';
import { chooseWorkStatus } from './reception_choices';
import { workStatusColor, workStatusLabel } from './reception_desks';
import type { ReceptionSettings } from './reception_settings';

/** The reception status and the current workload. */
export const ReceptionStatusBar = observer(({ settings }: { settings: ReceptionSettings }) => {
  const { profile } = settings;
  useEffect(() => {
    settings.load().catch(() => undefined);
  }, [settings]);
  if (!profile) {
    return (
      <p className="flex min-h-44 items-center gap-8 rounded-14 border bg-surface px-14 text-12 text-secondary">
        <span className="size-8 shrink-0 rounded-full bg-border" />
        接待状态
        <span>加载中</span>
      </p>
    );
  }
  const { workStatus, activeTaskCount, maxActiveTasks } = profile;
  const isSaving = settings.isSaving('workStatus');
  return (
    <Tappable
      label={`接待状态 ${workStatusLabel(workStatus)}`}
      disabled={isSaving}
      onTap={() => chooseWorkStatus(settings)}
      press="shrink"
      className="flex min-h-44 w-full items-center gap-8 rounded-14 border bg-surface py-8 ps-14 pe-10 text-12 text-secondary"
    >
      <span className="size-8 shrink-0 rounded-full" style={{ background: workStatusColor(workStatus) }} />
      接待状态
      <span className="text-13 font-extrabold text-primary">
        {isSaving ? '更新中' : workStatusLabel(workStatus)}
      </span>
      <span className="ms-auto tabular-nums">
        在办 {activeTaskCount}
        {maxActiveTasks >= 1 && `/${maxActiveTasks}`}
      </span>
      <ChevronIcon className="size-17 shrink-0 rtl:-scale-x-100" />
    </Tappable>
  );
});

import { observer } from 'mobx-react-lite';
import { WorkbenchCard } from '@/staff/components/workbench_card';
import { chooseWorkStatus } from '@/staff/reception/reception_choices';
import { workStatusColor, workStatusLabel } from '@/staff/reception/reception_desks';
import { Tappable } from '@/ui_kit/basics/tappable';
import { InitialAvatar } from '@/ui_kit/media/initial_avatar';
import DropIcon from '~icons/ic/round-arrow-drop-down';
import type { HrStaffProfile } from '../hr_records';
import { hrWorkbenchStore } from '../hr_workbench_store';

/** The signed-in HR member, and whether they take new applications. */
export const StaffCard = observer(({ profile }: { profile: HrStaffProfile }) => {
  const { publicUserId, nickname, avatar, staffNo, workStatus, activeTaskCount, maxActiveTasks } = profile;
  const { reception } = hrWorkbenchStore;
  const isSaving = reception.isSaving('workStatus');
  const label = isSaving ? '更新中' : workStatusLabel(workStatus);
  return (
    <WorkbenchCard className="flex items-center gap-12 p-16">
      <InitialAvatar id={publicUserId} name={nickname} url={avatar} size={48} radius={15} emptyLetter="客" />
      <div className="min-w-0 grow">
        <p className="truncate text-16 font-extrabold">{nickname}</p>
        <p className="text-11 text-secondary wrap-anywhere">客服号 {staffNo}</p>
      </div>
      <Tappable
        label={`接待状态 ${label}`}
        disabled={isSaving}
        onTap={() => chooseWorkStatus(reception)}
        className="tap flex shrink-0 flex-col items-center border-s ps-14 text-12 text-secondary"
      >
        <span className="text-[1.125rem] font-black text-primary tabular-nums">
          {activeTaskCount}/{maxActiveTasks}
        </span>
        <span className="flex items-center gap-4">
          <span className="size-6 rounded-full" style={{ background: workStatusColor(workStatus) }} />
          {label}
          <DropIcon className="-mx-4 size-16" />
        </span>
      </Tappable>
    </WorkbenchCard>
  );
});

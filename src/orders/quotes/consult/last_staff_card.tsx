import { Tappable } from '@/ui_kit/basics/tappable';
import { InitialAvatar } from '@/ui_kit/media/initial_avatar';
import type { LastServedStaff, StaffPreference } from '../quotes_api';

interface LastStaffCardProps {
  staff: LastServedStaff;
  preference: StaffPreference;
  onPrefer: (preference: StaffPreference) => void;
}

const choices: readonly [StaffPreference, string][] = [
  ['RETURN', '找她'],
  ['OTHER', '换一位'],
];

/** The buyer's previous staff member, with the choice between them and another one. */
export const LastStaffCard = ({ staff, preference, onPrefer }: LastStaffCardProps) => {
  const { nickname, avatar, available, unavailableReason } = staff;
  const name = nickname || '客服';
  return (
    <div className="rounded-16 bg-page-background p-14">
      <div className="flex items-center gap-10">
        <span className={available ? '' : 'opacity-50'}>
          <InitialAvatar id={name} name={name} url={avatar} size={32} />
        </span>
        <div className="min-w-0 grow wrap-anywhere">
          <p className={`line-clamp-2 text-13 font-bold ${available ? '' : 'text-secondary'}`}>
            上次为你服务的客服：{name}
          </p>
          {!available && unavailableReason && (
            <p className="mt-2 text-12 text-secondary">{unavailableReason}</p>
          )}
        </div>
      </div>
      {available && (
        <div className="mt-12 flex gap-10">
          {choices.map(([value, label]) => {
            const isChosen = value === preference;
            return (
              <Tappable
                key={value}
                aria-pressed={isChosen}
                quiet={isChosen}
                onTap={() => onPrefer(value)}
                className={`tap min-h-34 flex-1 rounded-10 border text-13 font-bold ${
                  isChosen ? 'border-accent bg-accent-tint text-accent' : 'bg-surface text-secondary'
                }`}
              >
                {label}
              </Tappable>
            );
          })}
        </div>
      )}
    </div>
  );
};

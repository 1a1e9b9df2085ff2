import { observer } from 'mobx-react-lite';
import { Tappable } from '@/ui_kit/basics/tappable';
import TaskIcon from '~icons/ic/outline-fact-check';
import DoneIcon from '~icons/ic/round-check-circle';
import ChevronIcon from '~icons/ic/round-chevron-right';
import type { CompletionItem, ProfileEditorScreen } from './profile_editor_screen';

const prompts: Record<CompletionItem, string> = {
  nickname: '去填写昵称',
  avatar: '去选择头像',
  gender: '去选择性别',
  birthday: '去填写生日',
};
const ITEMS = Object.keys(prompts).length;

interface CompletionCardProps {
  screen: ProfileEditorScreen;
  onComplete: (item: CompletionItem) => void;
}

/** The completeness of the profile, the missing fields and the reward. */
export const CompletionCard = observer(({ screen, onComplete }: CompletionCardProps) => {
  const { missing, rewardText } = screen;
  const isComplete = !missing.length;
  const done = ITEMS - missing.length;
  const Drawing = isComplete ? DoneIcon : TaskIcon;
  return (
    <section className="relative flex flex-col gap-10 overflow-hidden rounded-16 border bg-surface p-14 before:absolute before:inset-x-0 before:top-0 before:h-3 before:bg-brand-gradient">
      <div className="flex items-center gap-8 text-14 font-bold">
        <Drawing className="size-18 text-accent" />
        <h2 className="grow">{isComplete ? '资料已完善' : '资料完善度'}</h2>
        <span className="text-accent tabular-nums">
          {done}/{ITEMS}
        </span>
      </div>
      {!isComplete && (
        <div className="h-6 overflow-hidden rounded-full bg-accent/16">
          <div
            className="h-full rounded-full bg-accent transition-[width]"
            style={{ width: `${(100 * done) / ITEMS}%` }}
          />
        </div>
      )}
      {rewardText && <p className="text-12 leading-[1.4] font-semibold">{rewardText}</p>}
      {isComplete ? (
        <p className="text-12 text-secondary">已经达到领取条件，保存后奖励自动计入</p>
      ) : (
        <div className="flex flex-wrap gap-8">
          {missing.map((item) => (
            <Tappable
              key={item}
              onTap={() => onComplete(item)}
              className="tap flex items-center gap-2 rounded-full border border-accent/40 py-6 ps-12 pe-6 text-12 font-bold text-accent"
            >
              {prompts[item]}
              <ChevronIcon className="size-16 rtl:-scale-x-100" />
            </Tappable>
          ))}
        </div>
      )}
    </section>
  );
});

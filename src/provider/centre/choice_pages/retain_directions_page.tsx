import { observer } from 'mobx-react-lite';
import { serviceTypeShortLabel } from '@/games/service_types';
import type { GraceRecord } from '@/member/centre/provider_entitlement';
import { PrimaryActionButton } from '@/ui_kit/basics/action_buttons';
import { FootBar } from '@/ui_kit/basics/foot_bar';
import { PageFrame } from '@/ui_kit/basics/page_frame';
import { Tappable } from '@/ui_kit/basics/tappable';
import type { PageView } from '@/ui_kit/navigation';
import { useScreen } from '@/ui_kit/screen_model';
import OpenIcon from '~icons/ic/outline-circle';
import ChosenIcon from '~icons/ic/round-check-circle';
import type { ServiceAuthorization } from '../provider_record';
import { RetainDirectionsScreen } from './retain_directions_screen';

interface RetainDirectionsParams {
  grace: GraceRecord;
  /** The current directions. */
  services: readonly ServiceAuthorization[];
}

export const RetainDirectionsPage: PageView<RetainDirectionsParams, boolean> = observer(
  ({ grace, services, close }) => {
    const screen = useScreen((scope) => new RetainDirectionsScreen(scope, grace, services));
    const isSaving = screen.scope.isBusy('save');
    const save = async () => {
      if (await screen.save()) close(true);
    };
    return (
      <PageFrame
        title="选择保留方向"
        subtitle={`最多 ${grace.targetMaxGames} 个游戏 · 每游戏 ${grace.targetMaxServicesPerGame} 个服务`}
        className="scroll-y p-16"
        foot={
          <FootBar>
            <PrimaryActionButton
              label={isSaving ? '正在保存' : '保存保留方向'}
              onPressed={isSaving ? undefined : save}
            />
          </FootBar>
        }
      >
        <ul className="flex flex-col gap-10">
          {services.map((service) => (
            <li key={service.id}>
              <DirectionTile
                service={service}
                selected={screen.isSelected(service)}
                onTap={isSaving ? undefined : () => screen.toggle(service)}
              />
            </li>
          ))}
        </ul>
      </PageFrame>
    );
  },
);

interface DirectionTileProps {
  service: ServiceAuthorization;
  selected: boolean;
  onTap?: () => void;
}

const DirectionTile = ({ service, selected, onTap }: DirectionTileProps) => {
  const Drawing = selected ? ChosenIcon : OpenIcon;
  return (
    <Tappable
      aria-pressed={selected}
      onTap={onTap}
      className={`flex w-full items-center gap-12 rounded-16 border p-15 text-start text-14 font-bold ${
        selected ? 'border-accent bg-(--color-accent)/10' : 'bg-surface'
      }`}
    >
      <Drawing className={`size-22 shrink-0 ${selected ? 'text-accent' : 'text-tertiary'}`} />
      <span className="min-w-0 wrap-anywhere">
        {service.gameName || '未知游戏'} · {serviceTypeShortLabel(service.serviceType, '陪')}
      </span>
    </Tappable>
  );
};

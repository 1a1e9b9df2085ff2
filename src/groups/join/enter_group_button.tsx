import { observer } from 'mobx-react-lite';
import { PrimaryActionButton } from '@/ui_kit/basics/action_buttons';
import type { ScreenScope } from '@/ui_kit/screen_model';
import type { GroupListItem } from '../group_service/group_records';
import { enterGroup, enterGroupLabel, JOINING } from './enter_group';

interface EnterGroupButtonProps {
  scope: ScreenScope;
  group: GroupListItem;
}

export const EnterGroupButton = observer(({ scope, group }: EnterGroupButtonProps) => (
  <PrimaryActionButton
    label={enterGroupLabel(group)}
    busy={scope.isBusy(JOINING)}
    onPressed={() => void enterGroup(scope, group)}
  />
));

import { observer } from 'mobx-react-lite';
import { buildLoadFailureView } from '@/ui_kit/basics/empty_state';
import { LoadingView } from '@/ui_kit/basics/loading_view';
import type { OpenGroup } from './open_group';

interface GroupLoadViewProps {
  group: OpenGroup;
  loadingText: string;
}

/** Stands in a page about a group until the group is there. */
export const GroupLoadView = observer(({ group, loadingText }: GroupLoadViewProps) =>
  group.failure ? (
    buildLoadFailureView({ message: group.failure, onRetry: group.reload })
  ) : (
    <LoadingView caption={loadingText} />
  ),
);

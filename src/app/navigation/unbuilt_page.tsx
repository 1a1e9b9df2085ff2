import { EmptyStateView } from '@/ui_kit/basics/empty_state';
import { PageHeader } from '@/ui_kit/basics/page_header';
import type { PageView } from '@/ui_kit/navigation';
import ConstructionIcon from '~icons/ic/outline-construction';

export const StillToCome = () => (
  <EmptyStateView icon={ConstructionIcon} title="这里还没有开放" description="功能正在准备中，敬请期待" />
);

export const unbuiltPage =
  (title: string): PageView<object, never> =>
  () => (
    <div className="flex h-full flex-col" data-testid="unbuilt-page">
      <PageHeader title={title} />
      <StillToCome />
    </div>
  );

import { observer } from 'mobx-react-lite';
import { GradientPrimaryButton } from '@/ui_kit/basics/action_buttons';
import { EmptyStateView } from '@/ui_kit/basics/empty_state';
import { PageFrame } from '@/ui_kit/basics/page_frame';
import { UploadImageGrid } from '@/ui_kit/files/upload_image_grid';
import { DraftNotice } from '@/ui_kit/inputs/draft_notice';
import { TextArea } from '@/ui_kit/inputs/text_area';
import { TextInput } from '@/ui_kit/inputs/text_input';
import { PullToRefreshList } from '@/ui_kit/lists/pull_to_refresh_list';
import type { PageView } from '@/ui_kit/navigation';
import { useScreen } from '@/ui_kit/screen_model';
import ClosedIcon from '~icons/ic/outline-comments-disabled';
import FeedbackIcon from '~icons/ic/outline-feedback';
import type { FeedbackRecord } from './feedback_api';
import { FeedbackScreen, MAX_IMAGES } from './feedback_screen';

export const FeedbackPage: PageView<{ tips?: string }> = observer(({ tips = '' }) => {
  const screen = useScreen((scope) => new FeedbackScreen(scope, tips));
  return (
    <PageFrame title="意见反馈" subtitle="问题、建议与处理进度">
      <PullToRefreshList
        rows={screen.history ?? []}
        row={(record) => <FeedbackHistoryRow record={record} />}
        gap={10}
        onRefresh={screen.load}
        isLoading={screen.isLoadingHistory}
        failure={screen.historyFailure}
        empty={
          <EmptyStateView
            compact
            icon={FeedbackIcon}
            title="还没有反馈记录"
            description="提交的问题与建议会在这里跟进处理进度"
          />
        }
        className="px-16 pt-8 pb-[calc(env(safe-area-inset-bottom,0px)+24px)]"
      >
        {screen.isClosed ? <FeedbackClosedNotice tips={screen.tips} /> : <FeedbackForm screen={screen} />}
        <h2 className="pt-22 pb-10 text-16 font-extrabold">我的反馈</h2>
      </PullToRefreshList>
    </PageFrame>
  );
});

const FeedbackClosedNotice = ({ tips }: { tips: string }) => (
  <div className="flex flex-col items-center rounded-22 bg-surface px-16 py-24 text-center">
    <ClosedIcon className="size-34 text-tertiary" />
    <p className="mt-10 text-16 font-extrabold">反馈通道暂时关闭</p>
    <p className="mt-6 text-13 leading-normal text-secondary">
      {tips || '你仍可在下方查看历史反馈与处理结果。'}
    </p>
  </div>
);

const FeedbackForm = observer(({ screen }: { screen: FeedbackScreen }) => {
  const { draft, pictures, tips, isSubmitting } = screen;
  return (
    <section className="flex flex-col gap-12 rounded-22 bg-surface p-16">
      {tips && <p className="text-12 leading-normal text-secondary">{tips}</p>}
      <DraftNotice draft={draft} />
      <TextArea
        value={draft.values.content}
        onChange={(content) => draft.change({ content })}
        placeholder="请描述发生了什么，或你希望改进的地方"
        aria-label="反馈内容"
        maxLength={2000}
        minLines={5}
        maxLines={9}
        counter={false}
        disabled={isSubmitting}
        className="focus-within:border-accent"
      />
      <div className="flex items-baseline justify-between">
        <h3 className="text-14 font-bold">图片佐证</h3>
        <p className="text-11 text-secondary">{`${pictures.entries.length}/${MAX_IMAGES} · 单张不超过 5MB`}</p>
      </div>
      <UploadImageGrid pictures={pictures} disabled={isSubmitting} />
      <div className="flex h-48 rounded-14 border bg-page-background px-14 text-14 focus-within:border-accent">
        <TextInput
          value={draft.values.contact}
          onChange={(contact) => draft.change({ contact })}
          placeholder="联系方式（选填）"
          aria-label="联系方式"
          maxLength={128}
          disabled={isSubmitting}
        />
      </div>
      <GradientPrimaryButton flat label="提交反馈" busy={isSubmitting} onPressed={screen.submit} />
    </section>
  );
});

function stateOf({ reply, status }: FeedbackRecord) {
  if (reply) return '已回复';
  if (status === 'closed') return '已处理';
  return status === 'processing' ? '处理中' : '已提交';
}

const FeedbackHistoryRow = ({ record }: { record: FeedbackRecord }) => (
  <article className="rounded-16 bg-surface p-14">
    <p className="line-clamp-3 text-14 leading-[1.45] whitespace-pre-line wrap-anywhere">{record.content}</p>
    <p className={`mt-8 text-11 font-bold ${record.reply ? 'text-tone tone-success' : 'text-secondary'}`}>
      {stateOf(record)}
    </p>
    {record.reply && (
      <p className="mt-9 rounded-12 bg-page-background p-12 text-12 leading-normal whitespace-pre-line wrap-anywhere">
        客服回复：{record.reply}
      </p>
    )}
  </article>
);

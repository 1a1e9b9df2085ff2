import { callApi, sendOnce } from '@/core/network';
import { type JsonObject, textsIn } from '@/core/values/readers';
import { type AppInfo, platformName } from '@/platform/device';

/** Earlier feedback with the reply. */
export interface FeedbackRecord {
  id: string;
  content: string;
  status: string;
  reply: string;
}

const readFeedbackRecord = (json: JsonObject): FeedbackRecord =>
  textsIn(json, 'id', 'content', 'status', 'reply');

export const fetchFeedbackHistory = () =>
  callApi('GET', '/app/setting/feedback/list', '获取反馈记录', {
    query: { pageNum: 1, pageSize: 20 },
    readRow: readFeedbackRecord,
  });

interface Feedback {
  content: string;
  contact: string;
  imageUrls: readonly string[];
}

export async function submitFeedbackRequest({ version, build }: AppInfo, feedback: Feedback) {
  const known = (await fetchFeedbackHistory()).rows.map(({ id }) => id);
  await sendOnce({
    kind: 'feedback',
    content: feedback,
    clue: { known, content: feedback.content },
    takesNoId: true,
    send: () =>
      callApi('POST', '/app/setting/feedback', '提交反馈', {
        ifLost: 'fail',
        body: {
          platform: platformName(),
          content: feedback.content,
          appVersion: version || undefined,
          appBuild: build,
          contact: feedback.contact || undefined,
          imagesJson: feedback.imageUrls.length ? JSON.stringify(feedback.imageUrls) : undefined,
        },
        read: () => true,
      }),
    // Other new entries may come from another device.
    find: async ({ clue }) => {
      const { rows } = await fetchFeedbackHistory();
      return (
        rows.some(({ id, content }) => content === clue.content && !clue.known.includes(id)) || undefined
      );
    },
  });
}

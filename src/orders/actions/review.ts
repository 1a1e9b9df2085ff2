import { showSuccessToast } from '@/ui_kit/overlays/toasts';
import { askServiceRating } from '@/ui_kit/prompts/service_rating';
import { postOrderAction } from '../orders_api';
import type { OrderFlow } from './order_action_runner';

export const reviewOrder: OrderFlow = async (run, order) => {
  const review = await askServiceRating();
  if (!review || !run.scope.isShown) return;
  const { rating, comment: reviewText } = review;
  await run.change(order, () => postOrderAction(order, 'REVIEW', { rating, reviewText }));
  if (run.scope.isShown) showSuccessToast('评价已提交');
};

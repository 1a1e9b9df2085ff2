import { when } from 'mobx';
import { SerialQueue } from '@/core/values/tasks';
import { stack } from '@/ui_kit/navigation/stack';
import { pages } from '../navigation/pages';
import { pushService } from '../push/push_service';

const questions = new SerialQueue();

/** Queues a prompt that the app shows by itself, until nothing covers the main shell or is about to. */
export const promptOverShell = (ask: () => Promise<unknown>) =>
  questions.run(async () => {
    await when(() => stack.top?.page === pages.mainShell && !pushService.hasTap);
    await ask();
  });

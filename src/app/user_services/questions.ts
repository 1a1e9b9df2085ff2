import { when } from 'mobx';
import { SerialQueue } from '@/core/values/tasks';
import { stack } from '@/ui_kit/navigation/stack';
import { pages } from '../navigation/pages';
import { pushService } from '../push/push_service';

const questions = new SerialQueue();

/** For what the app asks by itself: one question at a time, while nothing is open or about to open over the main shell. */
export const askOverShell = (ask: () => Promise<unknown>) =>
  questions.run(async () => {
    await when(() => stack.top?.page === pages.mainShell && !pushService.hasTap);
    await ask();
  });

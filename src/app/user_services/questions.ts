import { when } from 'mobx';
import { SerialQueue } from '@/core/values/tasks';
import { stack } from '@/ui_kit/navigation/stack';
import { pages } from '../navigation/pages';

const questions = new SerialQueue();

/** For what the app asks by itself: one thing after another, and only who has nothing open over the main shell. */
export const askOverShell = (ask: () => Promise<unknown>) =>
  questions.run(async () => {
    await when(() => stack.top?.page === pages.mainShell);
    await ask();
  });

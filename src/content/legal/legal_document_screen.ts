import { makeAutoObservable } from 'mobx';
import type { ScreenScope } from '@/ui_kit/screen_model';
import { showCachedThenFresh } from '../published';
import { type LegalContent, legalContent } from './legal_content';

export class LegalDocumentScreen {
  content: LegalContent | undefined;

  constructor(
    readonly scope: ScreenScope,
    private readonly documentKey: string,
    private readonly fallbackTitle: string,
  ) {
    makeAutoObservable(this, {}, { autoBind: true, deep: false });
  }

  get title() {
    return this.content?.title ?? this.fallbackTitle;
  }

  get isLoading() {
    return this.scope.isBusy('content');
  }

  load() {
    const document = legalContent(this.documentKey, this.fallbackTitle);
    return showCachedThenFresh(this.scope, 'content', document, (content) => {
      this.content = content;
    });
  }
}

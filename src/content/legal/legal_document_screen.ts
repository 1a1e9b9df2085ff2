import { makeAutoObservable } from 'mobx';
import type { ScreenScope } from '@/ui_kit/screen_model';
import { showCachedThenFresh } from '../cached_then_fresh';
import { cachedLegalContent, fetchLegalContent, type LegalContent } from './legal_content';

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
    return showCachedThenFresh(this.scope, 'content', {
      cached: cachedLegalContent(this.documentKey, this.fallbackTitle),
      fetch: () => fetchLegalContent(this.documentKey, this.fallbackTitle),
      show: (content) => {
        this.content = content;
      },
    });
  }
}

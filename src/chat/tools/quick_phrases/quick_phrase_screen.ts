import { makeAutoObservable, when } from 'mobx';
import { pages } from '@/app/navigation/pages';
import { followNews } from '@/chat_service/notice_service';
import { push } from '@/ui_kit/navigation';
import { showInfoToast } from '@/ui_kit/overlays/toasts';
import type { ScreenScope } from '@/ui_kit/screen_model';
import { type PhraseFilter, quickPhraseStore } from './phrase_store';
import {
  fillPlaceholders,
  findRole,
  namesOrder,
  type QuickPhrase,
  type QuickPhraseConfig,
  type QuickPhraseRole,
} from './quick_phrase';

export interface PhraseActions {
  onSend: (text: string, pictures: readonly string[]) => unknown;
  /** Inserts a text into the input for the user to complete. */
  onFill: (text: string) => unknown;
}

/** The quick phrases for one chat, listed by role. */
export class QuickPhraseScreen {
  /** The chosen role. A reload does not change it. */
  private roleType: string | undefined;

  constructor(
    readonly scope: ScreenScope,
    private readonly conversationId: string,
    private readonly actions: PhraseActions,
  ) {
    makeAutoObservable(this, {}, { autoBind: true, deep: false });
  }

  async load() {
    this.settleRole();
    followNews(this.scope, this.refresh);
    await this.refresh();
  }

  /** Reloads the phrases, because they name the current order. */
  private async refresh() {
    const { scope, conversationId, settleRole } = this;
    await scope.latest('phrases', () => quickPhraseStore.load(conversationId), settleRole);
  }

  get config(): QuickPhraseConfig | undefined {
    return quickPhraseStore.configFor(this.conversationId);
  }

  get role(): QuickPhraseRole | undefined {
    return findRole(this.config, this.roleType) ?? this.config?.roles[0];
  }

  get filter(): PhraseFilter {
    return this.role ? quickPhraseStore.restoreFilter(this.role) : '';
  }

  get personal(): readonly QuickPhrase[] {
    return this.role && !this.filter.startsWith('c:') ? this.role.personal : [];
  }

  get platform(): readonly QuickPhrase[] {
    const { role, filter } = this;
    if (!role || filter === '#mine') return [];
    return filter ? role.platform.filter(({ category }) => filter === `c:${category}`) : role.platform;
  }

  chooseRole(roleType: string) {
    this.roleType = roleType;
    quickPhraseStore.saveLastRole(roleType);
  }

  chooseFilter(filter: PhraseFilter) {
    if (this.role) quickPhraseStore.saveFilter(this.role.roleType, filter);
  }

  /** The phrase with its placeholders filled in. Those without a value stay. */
  preview({ content }: QuickPhrase): string {
    return fillPlaceholders(content, this.config?.variables ?? {}).text;
  }

  /**
   * Sends a phrase. Inserts it into the input instead if a placeholder has no value, or if it may name a former order
   * because the last reload has failed.
   */
  async send(phrase: QuickPhrase) {
    const { scope, config } = this;
    const isLoading = () => scope.isBusy('phrases');
    if (!namesOrder(phrase)) return this.sendNow(phrase);
    if (!isLoading()) return scope.failure('phrases') ? this.fill(phrase) : this.sendNow(phrase);
    await scope.act(sendKey(phrase), async () => {
      await when(() => !isLoading());
      // If the panel has closed meanwhile, `scope` reports no failure.
      const isReloaded = this.config !== config;
      if (isReloaded) this.sendNow(phrase);
      else this.fill(phrase);
    });
  }

  /** Whether a phrase waits for the current order. */
  isSending(phrase: QuickPhrase) {
    return this.scope.isBusy(sendKey(phrase));
  }

  private sendNow(phrase: QuickPhrase) {
    const { text, unresolved } = this.prepare(phrase);
    if (unresolved.length) this.fill(phrase);
    else this.actions.onSend(text, picturesOf(phrase));
  }

  fill(phrase: QuickPhrase) {
    const { text, unresolved } = this.prepare(phrase);
    this.actions.onFill(text);
    const notes = [
      unresolved.length && `${unresolved.join('、')}无法自动填写，请修改后发送`,
      picturesOf(phrase).length && '图片未发送，点整条快捷语可连同图片一起发',
    ].filter(Boolean);
    if (notes.length) showInfoToast(notes.join('；'));
  }

  manage() {
    const { conversationId: conversationKey, role } = this;
    if (role) void push(pages.quickPhrases, { conversationKey, role: role.roleType });
  }

  private prepare({ content }: QuickPhrase) {
    if (this.roleType) quickPhraseStore.saveLastRole(this.roleType);
    return fillPlaceholders(content.trim() && content, this.config?.variables ?? {});
  }

  private settleRole() {
    const { config, roleType } = this;
    if (config && !findRole(config, roleType)) this.roleType = quickPhraseStore.initialRole(config)?.roleType;
  }
}

const sendKey = ({ id }: QuickPhrase) => `send:${id}`;

const picturesOf = ({ images }: QuickPhrase) => images.map(({ url }) => url).filter(Boolean);

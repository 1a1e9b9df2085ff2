import { makeAutoObservable } from 'mobx';
import { openUrlExternally } from '@/platform/links';
import { back } from '@/ui_kit/navigation';
import { copyTextWithToast } from '@/ui_kit/overlays/copy_text';
import { showWarningToast } from '@/ui_kit/overlays/toasts';
import type { ScreenScope } from '@/ui_kit/screen_model';
import { miniProgramRecords } from '../../mini_programs/mini_program_records';
import type { WebContainerParams } from '../container_params';
import { type TabHolder, WebTab } from './web_tab';

const NOTICE_MS = 2000;
/** Limits pages that open windows in a loop. */
const MAX_TABS = 12;

/** How the browser relates to the layers around it. */
interface Surroundings {
  /** No other page or dialog covers the browser. */
  isUncovered: () => boolean;
  isLeaving: () => boolean;
  close: () => void;
}

/** The in-app browser, with a web page and the tabs opened from it. */
export class WebContainerScreen implements TabHolder {
  tabs: readonly WebTab[];
  current: WebTab;
  /** Shown above the page for a moment. */
  notice = '';
  private hideNotice = () => {};

  constructor(
    readonly scope: ScreenScope,
    readonly params: WebContainerParams,
    private readonly surroundings: Surroundings,
  ) {
    makeAutoObservable(this, {}, { autoBind: true, deep: false });
    this.current = new WebTab(params.url, this);
    this.tabs = [this.current];
    this.recordVisit();
    scope.listen(surroundings.isLeaving, () => {
      for (const tab of this.tabs) tab.leave();
    });
  }

  get title(): string {
    const given = this.params.title?.trim();
    if (this.params.miniProgram) return given || '小程序';
    return this.current.title || given || '网页';
  }

  /** The host of the current page. Empty for mini programs. */
  get subtitle(): string {
    return this.params.miniProgram ? '' : this.current.host;
  }

  /** The label of a tab. */
  titleOf(tab: WebTab): string {
    return (this.params.miniProgram ? this.params.title?.trim() : tab.title) || '网页';
  }

  isInFront(tab: WebTab) {
    return this.scope.isOpen && tab === this.current && this.surroundings.isUncovered();
  }

  select(tab: WebTab) {
    this.current = tab;
  }

  openTab(address: string) {
    if (this.tabs.length >= MAX_TABS) return;
    this.current = new WebTab(address, this);
    this.tabs = [...this.tabs, this.current];
  }

  closeTab(tab: WebTab) {
    const others = this.tabs.filter((other) => other !== tab);
    if (!others.length) return this.close();
    if (tab === this.current) this.current = others[Math.max(0, this.tabs.indexOf(tab) - 1)]!;
    this.tabs = others;
    tab.close();
  }

  close() {
    this.surroundings.close();
  }

  /** Called when the user presses Back inside a page. Closes the topmost layer, which may be a prompt. */
  goBack() {
    if (this.scope.isOpen && this.surroundings.isUncovered()) back();
  }

  showNotice(text: string) {
    this.hideNotice();
    this.notice = text;
    this.hideNotice = this.scope.timer(NOTICE_MS, () => {
      this.notice = '';
    });
  }

  /** A fallback for pages that the app cannot show. */
  async openInBrowser() {
    if (!(await openUrlExternally(this.current.address ?? this.current.firstAddress)))
      showWarningToast('无法打开系统浏览器');
  }

  /** Fails if the current address is unknown, rather than copying that of the first page. */
  copyAddress() {
    const { address } = this.current;
    return address ? copyTextWithToast(address, '已复制链接') : showWarningToast('无法获取当前网页的链接');
  }

  private recordVisit() {
    const { url, title = '', miniProgram } = this.params;
    if (!miniProgram) return;
    const { icon, description } = miniProgram;
    const host = hostOf(url);
    miniProgramRecords.put(host, { title: title || host || '小程序', icon, description });
  }
}

const hostOf = (address: string) => URL.parse(address)?.hostname ?? '';

/*
 * Draws the page of one tab and, above it, the layers that the tab's state calls for: a cover
 * while it relaunches, an error, an offer to use the browser and the progress bar. The frame
 * reports back to the tab through `onLoad` and the channel, and the tab's observable state then
 * updates the layers. The bar fades out at 100 and jumps without a transition at 10 or less.
 */
import { observer } from 'mobx-react-lite';
import { appearance } from '@/core/config/appearance';
import { WebFrame } from '@/platform/web_frame/web_frame';
import { Tappable } from '@/ui_kit/basics/tappable';
import { DeferredContent } from '@/ui_kit/motion/deferred_content';
import UnreachableIcon from '~icons/ic/round-public-off';
import type { WebTab } from './web_tab';

interface TabViewProps {
  /**
   * Supplies the first address, the load state and the handlers. The handlers are passed on
   * without the tab, so they must be bound to it.
   */
  tab: WebTab;
  /** The accessible name of the frame. */
  name: string;
  /**
   * Switches a CSS class only, because removing the frame from the document would discard the
   * running page.
   */
  isShown: boolean;
  /**
   * Without it, neither the error nor a doubtful load offers the browser.
   */
  onOpenInBrowser?: () => void;
}

/** A web page in a frame. It keeps running while another tab is shown. */
export const TabView = observer(({ tab, name, isShown, onOpenInBrowser }: TabViewProps) => (
  <div className={`absolute inset-0 ${isShown ? '' : 'hidden'}`}>
    {tab.isFramed && (
      <DeferredContent placeholder={null}>
        <WebFrame
          address={tab.firstAddress}
          title={name}
          theme={appearance.theme}
          channel={tab.channel}
          onLoad={tab.loaded}
        />
      </DeferredContent>
    )}
    {tab.isRelaunching && <div className="absolute inset-0 bg-page-background" />}
    {tab.failure && !tab.isRelaunching && (
      <LoadFailure message={tab.failure} onRetry={tab.reload} onOpenInBrowser={onOpenInBrowser} />
    )}
    {tab.isDoubtful && onOpenInBrowser && (
      <Tappable
        onTap={onOpenInBrowser}
        className="absolute inset-x-0 bottom-24 mx-auto w-fit rounded-full bg-surface px-16 py-12 text-13 font-extrabold text-accent shadow-dialog"
      >
        打不开？用浏览器打开
      </Tappable>
    )}
    <div
      aria-hidden="true"
      className={`absolute top-0 left-0 h-2 bg-accent ${
        // Resets without an animation.
        tab.progress > 10 ? 'transition-[width,opacity] duration-260' : ''
      } ${tab.progress < 100 ? '' : 'opacity-0'}`}
      style={{ width: `${tab.progress}%` }}
    />
  </div>
));

interface LoadFailureProps {
  message: string;
  onRetry: () => void;
  onOpenInBrowser?: () => void;
}

const BUTTON = 'h-42 w-100 rounded-12 text-13 font-extrabold';

/**
 * The opaque background hides whatever the frame shows after a failure, and the alert role lets
 * screen readers announce the message when it appears.
 */
const LoadFailure = ({ message, onRetry, onOpenInBrowser }: LoadFailureProps) => (
  <div
    role="alert"
    className="absolute inset-0 flex flex-col items-center justify-center bg-page-background px-24 pb-60 text-center"
  >
    <UnreachableIcon className="size-34 text-tertiary" />
    <p className="mt-10 text-15 font-extrabold">页面打不开</p>
    <p className="mt-6 text-12 text-secondary">{message}</p>
    <div className="mt-14 flex gap-10">
      <Tappable onTap={onRetry} press="shrink" className={`${BUTTON} bg-accent-tint text-accent`}>
        重试
      </Tappable>
      <Tappable onTap={onRetry} press="shrink" className={`${BUTTON} bg-accent text-on-accent`}>
        刷新
      </Tappable>
    </div>
    {onOpenInBrowser && (
      <Tappable onTap={onOpenInBrowser} className="tap mt-20 text-13 font-extrabold text-accent">
        浏览器打开
      </Tappable>
    )}
  </div>
);

import { pages } from '@/app/navigation/pages';
import { Tappable } from '@/ui_kit/basics/tappable';
import { LottieAnimation } from '@/ui_kit/motion/lottie_animation';
import { type PageView, page, push } from '@/ui_kit/navigation';
import { textScale } from '@/ui_kit/theme/screen_measures';
import CloseIcon from '~icons/ic/round-close';
import { openWebLink } from '../web/links';
import { RichContentView } from '../web/rich_content';
import type { AnnouncementDetail } from './announcement';
import { popupContentSize } from './popup_height';

const FILLED = 'h-46 w-full rounded-14 bg-accent text-15 font-extrabold text-white';

const AnnouncementPopup: PageView<{ title: string; contentHtml: string }, 'detail'> = ({
  title,
  contentHtml,
  close,
}) => {
  const screen = { width: window.innerWidth, height: window.innerHeight, textScale: textScale() };
  const { height, overflows } = popupContentSize(contentHtml, screen);
  return (
    <section
      data-testid="announcement-popup-dialog"
      className="-mx-2 flex max-h-[calc(100%-48px)] w-full max-w-380 shrink-0 flex-col overflow-hidden rounded-[24px] border bg-surface shadow-dialog"
    >
      <header className="flex shrink-0 items-center border-b bg-accent-tint py-12 ps-14 pe-6">
        <LottieAnimation src="/assets/lottie/notifications.json" className="size-30 shrink-0" />
        <h2 className="ms-10 line-clamp-2 grow text-[1.03125rem] leading-[1.25] font-black">{title}</h2>
        <Tappable label="关闭" className="tap p-10 text-tertiary" onTap={close}>
          <CloseIcon className="size-19" />
        </Tappable>
      </header>
      <div className="min-h-0 shrink" style={{ height }}>
        <RichContentView
          title={title}
          bodyHtml={contentHtml}
          onOpenLink={openWebLink}
          hideScrollbars
          transparentBackground
        />
      </div>
      <footer className="flex shrink-0 flex-col gap-2 border-t px-16 pt-12 pb-14">
        {overflows && (
          <Tappable className={FILLED} onTap={() => close('detail')} data-testid="announcement-popup-detail">
            查看详情
          </Tappable>
        )}
        <Tappable
          className={overflows ? 'h-40 w-full text-13 font-bold text-accent' : FILLED}
          onTap={close}
          data-testid="announcement-popup-confirm"
        >
          我知道了
        </Tappable>
      </footer>
    </section>
  );
};

const announcementPopup = page(() => AnnouncementPopup, 'dialog');

/** Resolves when the user has closed the popup and the announcement's own page. */
export async function showAnnouncementPopup({ id, title: given, contentHtml }: AnnouncementDetail) {
  const title = given || '平台公告';
  const answer = await push(announcementPopup, { title, contentHtml });
  if (answer === 'detail') await push(pages.announcement, { id, title });
}

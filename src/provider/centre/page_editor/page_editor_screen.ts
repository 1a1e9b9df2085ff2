import { makeAutoObservable } from 'mobx';
import { AppError } from '@/core/values/errors';
import type { StoredFile } from '@/core/values/readers';
import { recordPictureChoice } from '@/ui_kit/files/crop_and_upload';
import { FormPictures } from '@/ui_kit/files/form_pictures';
import { openResourcePicker, reportPickFailure } from '@/ui_kit/files/resource_picker';
import { photoRules, type StoredPicture, UploadEntry } from '@/ui_kit/files/upload_entry';
import { type FormDraft, openDraft } from '@/ui_kit/inputs/form_draft';
import { showWarningToast } from '@/ui_kit/overlays/toasts';
import type { ScreenScope } from '@/ui_kit/screen_model';
import { fetchVerifiedPhotos } from '../../badges/badge_api';
import type { ProviderCover } from '../../public/provider_cover';
import { saveProviderPage } from '../provider_centre_api';
import { ProviderEdit } from '../provider_centre_store';
import type { ProviderProfile, ProviderShop, ServiceAuthorization } from '../provider_record';
import { liveAuthorizations } from '../provider_rules';

const MAX_PAGE_IMAGES = 9;
const COVER = 'provider_cover';

/** The source of a cover: uploaded, built-in, or a verified photo. */
export type CoverSource = 'custom' | 'preset' | 'certified';

export interface PageEditorParams {
  profile: ProviderProfile;
  authorizations: readonly ServiceAuthorization[];
  /** Undefined before the first save. */
  shop?: ProviderShop;
  /** The first tab, unless another one has unsaved changes. */
  tab?: 'images';
}

interface PageDecor {
  cover: ProviderCover;
  pictures: readonly StoredPicture[];
  announcement: string;
}

const savedIn = (shop: ProviderShop | undefined): PageDecor => ({
  cover: {
    coverAssetId: shop ? shop.coverAssetId : 'default',
    coverOssId: shop?.coverOssId,
    coverUrl: shop?.coverUrl ?? '',
  },
  pictures: shop?.media ?? [],
  announcement: shop?.announcement ?? '',
});

/** The editor of a provider's home page. */
export class PageEditorScreen {
  tab: 'cover' | 'images' | 'announcement';
  /** The selected source. The last chosen cover is saved, whatever its source. */
  coverSource: CoverSource;
  readonly draft: FormDraft<PageDecor>;
  readonly pictures: FormPictures;
  /** Undefined until loaded. */
  certifiedPhotos: readonly StoredFile[] | undefined;
  private readonly edit: ProviderEdit;

  constructor(
    readonly scope: ScreenScope,
    private readonly page: PageEditorParams,
  ) {
    const saved = savedIn(page.shop);
    this.draft = openDraft('provider_page', saved);
    this.edit = new ProviderEdit(page, ({ shop }) => this.draft.follow(savedIn(shop)));
    // Opens the tab with the restored draft, so that it is not published unseen.
    const { announcement, pictures } = this.draft.values;
    if (announcement !== saved.announcement) this.tab = 'announcement';
    else this.tab = pictures === saved.pictures ? (page.tab ?? 'cover') : 'images';
    this.coverSource = this.cover.coverAssetId ? 'preset' : 'custom';
    this.pictures = new FormPictures(
      scope,
      { label: '主页图片', maxCount: () => MAX_PAGE_IMAGES },
      this.draft,
    );
    makeAutoObservable(this, {}, { autoBind: true, deep: false });
  }

  load() {
    return this.scope.latest('photos', fetchVerifiedPhotos, (photos) => {
      this.certifiedPhotos = photos.filter(({ url }) => url);
    });
  }

  get cover() {
    return this.draft.values.cover;
  }

  get announcement() {
    return this.draft.values.announcement;
  }

  /** An upload is running that would be missing from the saved page. */
  get isBusy() {
    return this.draft.isSending || this.scope.isBusy('cover') || this.pictures.isUploading;
  }

  /** The number of slides: the cover and the pictures. */
  get slideCount() {
    return 1 + this.pictures.entries.length;
  }

  selectTab(tab: PageEditorScreen['tab']) {
    this.tab = tab;
  }

  showCovers(source: CoverSource) {
    this.coverSource = source;
  }

  setAnnouncement(announcement: string) {
    this.draft.change({ announcement });
  }

  choosePreset(key: string) {
    this.choose({ coverAssetId: key, coverOssId: undefined, coverUrl: '' });
  }

  choosePhoto({ id, url }: StoredFile) {
    this.choose({ coverAssetId: '', coverOssId: id, coverUrl: url });
  }

  private choose(cover: ProviderCover) {
    recordPictureChoice(COVER);
    this.draft.change({ cover });
  }

  async uploadCover() {
    if (this.isBusy) return;
    const picked = await openResourcePicker(this.scope, { imageQuality: 88 });
    if (picked.status !== 'selected') return reportPickFailure(picked, '主页封面');
    await this.scope.act('cover', async () => {
      const isLastChoice = recordPictureChoice(COVER);
      const picture = new UploadEntry(picked.items[0]!.file);
      await picture.upload(photoRules);
      if (!picture.stored) throw new AppError(picture.error!);
      if (!isLastChoice()) return;
      this.coverSource = 'custom';
      this.choosePhoto({ id: picture.stored.ossId, url: picture.stored.url });
    });
  }

  /** Returns whether the page was saved. */
  async save(): Promise<boolean> {
    const { profile, authorizations } = this.page;
    const primaryGameId = profile.primaryGameId ?? liveAuthorizations(authorizations)[0]?.gameId;
    if (!primaryGameId) return refuse('暂无可用主游戏');
    const mediaOssIds = await this.pictures.requireIds();
    if (!mediaOssIds) return false;
    if (mediaOssIds.includes('0')) return refuse('主页媒体资源异常，请删除后重新上传');
    const save = (profileVersion: number, shopVersion: number) =>
      saveProviderPage({
        primaryGameId,
        announcement: this.announcement.trim(),
        cover: this.cover,
        media: this.pictures.stored,
        profileVersion,
        shopVersion,
      });
    const saved = await this.draft.save(() => this.edit.save(save), { done: '大神主页已保存并发布' });
    return saved !== undefined;
  }
}

function refuse(reason: string): false {
  showWarningToast(reason);
  return false;
}

/*
 * Exercises the file components with real picks, prepared upload states, downloads that crawl or
 * fail, and a card drawn into a picture. A pick runs through PickingScreen, which shrinks or
 * transcodes what was chosen and turns it into rows of file, optional picture and text. The same
 * describe step serves the drawn poster, so both show name, type, size and pixel dimensions in one
 * form. The upload and preview parts need no picker: their files are made in memory.
 */
import { makeAutoObservable } from 'mobx';
import { observer } from 'mobx-react-lite';
import { useRef, useState } from 'react';
import { LocalFile } from '@/platform/files';
import { drawPng, pictureSize } from '@/platform/pictures';
import { PrimaryActionButton } from '@/ui_kit/basics/action_buttons';
import { openFilePreview } from '@/ui_kit/files/file_open_sheet';
import { FormPictures } from '@/ui_kit/files/form_pictures';
import { compressMomentImage, makeVideoCover, transcodeVideo } from '@/ui_kit/files/media_preparation';
import {
  capturePhoto,
  captureVideo,
  openResourcePicker,
  type PickResult,
  pickFiles,
  pickVideo,
  reportPickFailure,
} from '@/ui_kit/files/resource_picker';
import { UploadEntry } from '@/ui_kit/files/upload_entry';
import { UploadImageGrid } from '@/ui_kit/files/upload_image_grid';
import { FormDraft } from '@/ui_kit/inputs/form_draft';
import { type ScreenScope, useScreen } from '@/ui_kit/screen_model';
import { formatFileSize } from '@/ui_kit/theme/size_text';

interface Row {
  file: LocalFile;
  picture?: LocalFile;
  text: string;
}

/**
 * Without a picture the size stays undefined, and filter(Boolean) drops it along with an empty
 * name or type. A PDF thus gives three parts, and a photo adds a fourth such as '800 × 600'.
 */
async function describe(file: LocalFile, picture?: LocalFile): Promise<Row> {
  const size = picture && (await pictureSize(picture));
  const texts = [file.name, file.type, formatFileSize(file.size), size && `${size.width} × ${size.height}`];
  return { file, picture, text: texts.filter(Boolean).join(' · ') };
}

class PickingScreen {
  rows: Row[] = [];

  constructor(readonly scope: ScreenScope) {
    // With deep off, MobX watches the reference in rows and not the contents, so rows must be
    // replaced and a push would go unnoticed. The files inside stay plain objects. autoBind lets
    // smaller and playable be handed over as bare functions and still find this.
    makeAutoObservable(this, {}, { autoBind: true, deep: false });
  }

  /**
   * The common path of the five buttons: pick supplies the files, prepare turns one file into a
   * row. The work runs under the key 'pick', the same one the buttons ask isBusy about, so the two
   * strings must match.
   */
  private show(pick: () => Promise<PickResult>, prepare: (file: LocalFile) => Promise<Row>) {
    return this.scope.act('pick', async () => {
      // Cleared before the picker opens, so after a cancelled or failed pick the list is empty and
      // doesn't show the former files.
      this.rows = [];
      const picked = await pick();
      if (picked.status !== 'selected') return reportPickFailure(picked);
      // Files are prepared one after another. Rows appear as they become ready, in the order of
      // picking, and those already shown stay if a later file fails.
      for (const { file } of picked.items) this.rows = [...this.rows, await prepare(file)];
    });
  }

  /**
   * The compressed picture is both the file and its preview, so the row reports the size after
   * compression.
   */
  private async smaller(file: LocalFile) {
    const picture = await compressMomentImage(file);
    return describe(picture, picture);
  }

  private async playable(file: LocalFile) {
    // The transcoding finishes before the cover is begun, and the cover is taken from the picked
    // file, not from the transcoded one. The dimensions in the text are therefore those of the
    // cover.
    return describe(await transcodeVideo(file), await makeVideoCover(file));
  }

  pictures = () => this.show(() => openResourcePicker(this.scope, { maxCount: 3 }), this.smaller);
  video = () => this.show(() => pickVideo(this.scope), this.playable);
  photo = () => this.show(() => capturePhoto(this.scope), this.smaller);
  film = () => this.show(() => captureVideo(this.scope), this.playable);
  documents = () =>
    this.show(
      () => pickFiles(this.scope, 9, { extensions: ['pdf'], mimeTypes: ['application/pdf'] }),
      (file) => describe(file),
    );
}

const Picking = observer(() => {
  const screen = useScreen((scope) => new PickingScreen(scope));
  // The keys are the button labels, and their order here is the order on screen.
  const choices = {
    选图片: screen.pictures,
    选视频: screen.video,
    拍照片: screen.photo,
    拍视频: screen.film,
    选文件: screen.documents,
  };
  return (
    <>
      <div className="grid grid-cols-3 gap-8">
        {Object.entries(choices).map(([label, pick]) => (
          <PrimaryActionButton
            key={label}
            label={label}
            onPressed={pick}
            primary={false}
            busy={screen.scope.isBusy('pick')}
          />
        ))}
      </div>
      {screen.rows.map(({ file, picture, text }) => (
        <div key={file.address} data-testid="picked" className="flex items-center gap-12 text-12">
          {picture && (
            <img
              src={picture.address}
              alt="预览"
              data-file={file.address}
              className="size-92 rounded-14 object-cover"
            />
          )}
          <span className="min-w-0 wrap-anywhere">{text}</span>
        </div>
      ))}
    </>
  );
});

/**
 * Makes a PNG filled with one colour, without waiting. The data URL is cut at its comma, atob
 * turns the base64 part into one character per byte, and charCodeAt gives the bytes back. It has
 * to be synchronous because samplePictures and the poster use the result immediately;
 * canvas.toBlob would answer through a callback.
 */
const drawing = (color: string) => {
  const canvas = document.createElement('canvas');
  const context = canvas.getContext('2d')!;
  context.fillStyle = color;
  context.fillRect(0, 0, canvas.width, canvas.height);
  const [, bytes = ''] = canvas.toDataURL().split(',');
  const png = Uint8Array.from(atob(bytes), (letter) => letter.charCodeAt(0));
  return LocalFile.from(new Blob([png], { type: 'image/png' }), 'drawing.png');
};

/**
 * Builds a form field holding four pictures: one untouched, one at 45.6% of its upload, one failed
 * and one rejected as unfit. With a limit of six, two places remain free.
 */
function samplePictures(scope: ScreenScope) {
  const entries = ['#ec4899', '#38bdf8', '#f59e0b'].map((color) => new UploadEntry(drawing(color)));
  const broken = new UploadEntry(LocalFile.from(new Blob(['?']), 'broken.jpg'));
  // The states are written straight onto the entries, so they stay frozen for viewing. No upload
  // runs behind them.
  Object.assign(entries[1]!, { uploading: true, progress: 0.456 });
  Object.assign(entries[2]!, { error: '上传失败' });
  // The message is fixed text. The file itself holds a single byte and isn't a readable picture,
  // which also shows the tile without a usable preview.
  Object.assign(broken, { error: '单张图片不能超过 5MB，当前 12.3MB', isUnfit: true });
  const pictures = new FormPictures(
    scope,
    { label: '图片', maxCount: () => 6 },
    new FormDraft('kit', { pictures: [] }),
  );
  for (const entry of [...entries, broken]) pictures.attach(entry);
  return pictures;
}

const Uploads = () => <UploadImageGrid pictures={useScreen(samplePictures)} />;

const wait = (ms: number) => new Promise((resolve) => setTimeout(resolve, ms));

/**
 * Reports 21 times, from 0 of 20 to 20 of 20, with 150 ms before each report, so the download
 * takes a little over three seconds. The parts are steps and not bytes, unrelated to the fileSize
 * given to the preview.
 */
async function slowDownload(onProgress: (received: number, expected: number) => void) {
  for (let part = 0; part <= 20; part++) {
    await wait(150);
    onProgress(part, 20);
  }
  return LocalFile.from(new Blob(['服务说明'], { type: 'text/plain' }), 'note.txt');
}

/**
 * Waits a moment before it throws, so the sheet can show its loading state first and the failure
 * after it.
 */
async function failingDownload(): Promise<LocalFile> {
  await wait(300);
  throw new Error('断开了');
}

const Previews = () => (
  <div className="grid grid-cols-2 gap-8">
    <PrimaryActionButton
      label="打开文件"
      onPressed={() =>
        openFilePreview({
          fileName:
            '一份名字特别特别长的陪练服务说明与注意事项（二零二六年最新修订版，含附件一至附件九）.pdf',
          fileSize: 1536,
          download: slowDownload,
        })
      }
    />
    <PrimaryActionButton
      label="打不开的文件"
      primary={false}
      onPressed={() => openFilePreview({ fileName: '战绩.xlsx', download: failingDownload })}
    />
  </div>
);

const Poster = () => {
  const card = useRef<HTMLDivElement>(null);
  const [poster, setPoster] = useState<Row>();
  const draw = async () => {
    // The ref is filled once the card is mounted, and drawing starts from a tap, so current can't
    // be null here.
    const file = LocalFile.from(await drawPng(card.current!), 'poster.png');
    // Passed twice, as file and as picture: the second makes describe measure it and gives the
    // image below its address.
    setPoster(await describe(file, file));
  };
  return (
    <>
      <div
        ref={card}
        className="flex h-80 w-200 items-center gap-12 rounded-16 bg-brand-gradient p-14 text-white"
      >
        <img src={drawing('#fff').address} alt="" className="size-44 rounded-full" />
        <span className="text-15 font-extrabold">名片海报</span>
      </div>
      <PrimaryActionButton label="画成图片" onPressed={draw} />
      {poster && (
        <div data-testid="poster" className="text-12">
          <img src={poster.picture?.address} alt="海报" className="w-200" />
          {poster.text}
        </div>
      )}
    </>
  );
};

export default () => (
  <div className="flex flex-col gap-16 p-16">
    <Picking />
    <Uploads />
    <Previews />
    <Poster />
  </div>
);

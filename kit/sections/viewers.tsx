/*
 * Renders a page of buttons that open the app's picture, gallery, video and crop viewers with
 * material made in the browser. A tap runs the matching entry of `demos`, which hands a drawn
 * picture, a recorded clip or deliberately unusable data to a viewer. The two crop demos built by
 * `crop` also store their result in state, which shows it below the buttons. A demo whose promise
 * rejects ends in an error toast.
 */
import { useState } from 'react';
import { LocalFile } from '@/platform/files';
import { toH264 } from '@/platform/video';
import { Tappable } from '@/ui_kit/basics/tappable';
import { showErrorToast } from '@/ui_kit/overlays/toasts';
import { openGallery, openImageCrop, openImageViewer, openVideoViewer } from '@/ui_kit/viewers';

/** A picture with a number, and lines at its edges that show how it is cropped. */
async function draw(width: number, height: number, text: string, hue: number) {
  const canvas = new OffscreenCanvas(width, height);
  const context = canvas.getContext('2d')!;
  const fill = context.createLinearGradient(0, 0, width, height);
  fill.addColorStop(0, `hsl(${hue} 80% 60%)`);
  fill.addColorStop(1, `hsl(${hue + 60} 80% 40%)`);
  context.fillStyle = fill;
  context.fillRect(0, 0, width, height);
  context.strokeStyle = context.fillStyle = 'white';
  context.lineWidth = 12;
  // The stroke is 12 wide and centred on a rectangle inset by 20, so it covers 14 to 26 pixels
  // from each edge. A side that has lost its line was cropped by at least 26 pixels.
  context.strokeRect(20, 20, width - 40, height - 40);
  context.font = `bold ${height / 3}px sans-serif`;
  context.textAlign = 'center';
  // The y value is the baseline of the text, not its middle, so it lies below half the height to
  // make the text look centred.
  context.fillText(text, width / 2, height * 0.62);
  return LocalFile.from(await canvas.convertToBlob({ type: 'image/png' }), `${text}.png`);
}

async function film() {
  const canvas = document.createElement('canvas');
  Object.assign(canvas, { width: 640, height: 360 });
  const context = canvas.getContext('2d')!;
  const recorder = new MediaRecorder(canvas.captureStream(25));
  const parts: Blob[] = [];
  recorder.ondataavailable = ({ data }) => parts.push(data);
  recorder.start();
  // 50 frames with a pause of 40 ms make about two seconds, at the 25 frames per second that the
  // stream captures.
  for (let frame = 0; frame < 50; frame++) {
    context.fillStyle = `hsl(${frame * 5} 70% 45%)`;
    context.fillRect(0, 0, 640, 360);
    await new Promise((resolve) => setTimeout(resolve, 40));
  }
  // `start` got no time slice, so the data arrives after `stop` and just before the stop event.
  // Without this wait `parts` would still be empty.
  await new Promise((resolve) => {
    recorder.onstop = resolve;
    recorder.stop();
  });
  // The browser's own recordings do not contain their duration.
  const film = await toH264(new Blob(parts, { type: 'video/webm' }), 360);
  return LocalFile.from(film!, 'film.mp4');
}

const Photo = ({ file }: { file: LocalFile }) => (
  <img src={file.address} alt="" draggable={false} className="size-full object-contain" />
);

async function showGallery() {
  // The heights are 500, 1000 and 1500 at a width of 900, so the set runs from landscape to
  // portrait. `Promise.all` keeps them in the order of their numbers.
  const files = await Promise.all([1, 2, 3].map((n) => draw(900, n * 500, `${n}`, n * 90)));
  const items = files.map((file, index) => ({
    title: '图片',
    buildContent: () => <Photo file={file} />,
    fetchFile: index === 1 ? undefined : async () => file,
  }));
  return openGallery(items, 1);
}

export default function Viewers() {
  const [cropped, setCropped] = useState<LocalFile>();
  // Returns a handler, so the picture is drawn at the tap and not while rendering. If the crop
  // yields undefined, the figure of an earlier crop disappears.
  const crop = (aspectRatio: number, circular: boolean) => async () => {
    const picture = await draw(1600, 1000, '裁切', 250);
    setCropped(await openImageCrop(picture, { aspectRatio, circular, fileNamePrefix: 'kit' }));
  };
  const demos: Record<string, () => unknown> = {
    图集: showGallery,
    单张图片: async () => openImageViewer({ file: await draw(800, 1200, '单', 20), title: '聊天里的图片' }),
    图片加载失败: () => openImageViewer({ load: () => Promise.reject(new Error()) }),
    视频: () => openVideoViewer({ load: film }),
    坏视频: () => openVideoViewer({ file: LocalFile.from(new Blob(['x']), 'x.mp4') }),
    裁切头像: crop(1, true),
    裁切封面: crop(16 / 9, false),
    裁切坏图: () =>
      openImageCrop(LocalFile.from(new Blob(['x']), 'x.png'), { aspectRatio: 1, fileNamePrefix: 'kit' }),
  };
  return (
    <div className="flex flex-col gap-10 p-16">
      {Object.entries(demos).map(([name, show]) => (
        <Tappable
          key={name}
          className="rounded-14 bg-surface p-14 text-14"
          onTap={() => Promise.resolve(show()).catch(showErrorToast)}
        >
          {name}
        </Tappable>
      ))}
      {cropped && (
        <figure data-testid="cropped" className="text-12 text-secondary">
          <img src={cropped.address} alt="" className="w-200" />
          {cropped.name}
        </figure>
      )}
    </div>
  );
}

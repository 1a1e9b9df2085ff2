import { expect, test } from 'vitest';
import { readMp4VideoInfo } from './mp4_video_info';

type Bytes = number[];

const ascii = (text: string): Bytes => [...text].map((letter) => letter.charCodeAt(0));
const uint32 = (value: number): Bytes => [24, 16, 8, 0].map((shift) => (value >>> shift) & 255);
const zeros = (count: number): Bytes => Array.from({ length: count }, () => 0);

const box = (type: string, ...content: Bytes[]): Bytes => {
  const bytes = content.flat();
  return [...uint32(bytes.length + 8), ...ascii(type), ...bytes];
};
const longBox = (type: string, content: Bytes): Bytes => [
  ...uint32(1),
  ...ascii(type),
  ...uint32(0),
  ...uint32(content.length + 16),
  ...content,
];

const sample = (codec: string): Bytes => [
  ...uint32(86),
  ...ascii(codec),
  ...zeros(24),
  ...[0x07, 0x80, 0x04, 0x38],
  ...zeros(50),
];
const track = (handler: string, entry: Bytes): Bytes =>
  box(
    'trak',
    box(
      'mdia',
      box('hdlr', zeros(8), ascii(handler), zeros(12)),
      box('minf', box('stbl', box('stsd', zeros(8), entry))),
    ),
  );

const head = box('ftyp', ascii('isom'), zeros(4));
const sound = track('soun', sample('mp4a'));
const video = track('vide', sample('hvc1'));
const hvc1 = { codec: 'hvc1', width: 1920, height: 1080 };

test.each([
  ['the video track behind the sound track', [head, box('moov', sound, video)], hvc1],
  ['an index behind a long media box', [head, longBox('mdat', zeros(5000)), box('moov', video)], hvc1],
  [
    'a track whose handler is cut short',
    [box('moov', box('trak', box('mdia', box('hdlr', zeros(8)))), video)],
    hvc1,
  ],
  [
    'a track with too short a sample entry',
    [box('moov', track('vide', sample('avc1').slice(0, 35)))],
    undefined,
  ],
  ['a sound file', [head, box('moov', sound)], undefined],
  ['a media box that runs to the end', [head, uint32(0), ascii('mdat'), box('moov', video)], undefined],
  ['a box smaller than its header', [head, uint32(4), ascii('free'), box('moov', video)], undefined],
  ['a track longer than the index', [box('moov', uint32(9999), ascii('trak'), video)], undefined],
  ['a long size that is cut off', [head, uint32(1), ascii('mdat'), zeros(3)], undefined],
  ['some text', [ascii('This is no video at all, only a text.')], undefined],
  ['an empty file', [], undefined],
])('reads %s', async (_, parts, expected) => {
  expect(await readMp4VideoInfo(new Blob([new Uint8Array(parts.flat())]))).toEqual(expected);
});

interface VideoStreamInfo {
  /** Four characters, such as "avc1". */
  codec: string;
  width: number;
  height: number;
}

interface Box {
  type: string;
  start: number;
  end: number;
}

const MAX_INDEX_BYTES = 64 * 1024 * 1024;

const textAt = (view: DataView, offset: number) =>
  String.fromCharCode(...new Uint8Array(view.buffer, view.byteOffset + offset, 4));

/**
 * Reads the box at `offset`, where the view itself starts at `base` of the file. Undefined if its header is
 * incomplete or invalid. Size 1 means a longer header, and 0 a box up to the end.
 */
function readBox(view: DataView, offset: number, limit: number, base = 0): Box | undefined {
  if (offset + 8 > view.byteLength) return undefined;
  const shortSize = view.getUint32(offset);
  const headerLength = shortSize === 1 ? 16 : 8;
  if (offset + headerLength > view.byteLength) return undefined;
  const begin = base + offset;
  const size =
    shortSize === 0 ? limit - begin : shortSize === 1 ? Number(view.getBigUint64(offset + 8)) : shortSize;
  if (size < headerLength) return undefined;
  return { type: textAt(view, offset + 4), start: begin + headerLength, end: begin + size };
}

function boxesIn(view: DataView, { start, end }: { start: number; end: number }, type: string): Box[] {
  const found: Box[] = [];
  for (let offset = start; offset + 8 <= end; ) {
    const box = readBox(view, offset, end);
    if (!box || box.end > end) break;
    if (box.type === type) found.push(box);
    offset = box.end;
  }
  return found;
}

const boxAt = (view: DataView, parent: Box, ...path: string[]) =>
  path.reduce<Box | undefined>((box, type) => box && boxesIn(view, box, type)[0], parent);

function videoInfoOfTrack(view: DataView, track: Box): VideoStreamInfo | undefined {
  const handler = boxAt(view, track, 'mdia', 'hdlr');
  if (!handler || handler.start + 12 > handler.end) return undefined;
  if (textAt(view, handler.start + 8) !== 'vide') return undefined;
  const samples = boxAt(view, track, 'mdia', 'minf', 'stbl', 'stsd');
  const entry = samples && samples.start + 8;
  if (!entry || entry + 36 > samples.end) return undefined;
  return {
    codec: textAt(view, entry + 4),
    width: view.getUint16(entry + 32),
    height: view.getUint16(entry + 34),
  };
}

/** Reads the first video track from an MP4 file's index, the content of its "moov" box. */
function parseVideoSampleEntry(index: Uint8Array): VideoStreamInfo | undefined {
  const view = new DataView(index.buffer, index.byteOffset, index.byteLength);
  for (const track of boxesIn(view, { start: 0, end: view.byteLength }, 'trak')) {
    const info = videoInfoOfTrack(view, track);
    if (info) return info;
  }
  return undefined;
}

async function findIndex(file: Blob): Promise<Uint8Array | undefined> {
  for (let offset = 0; offset + 8 <= file.size; ) {
    const header = new DataView(await file.slice(offset, offset + 16).arrayBuffer());
    const box = readBox(header, 0, file.size, offset);
    if (!box) return undefined;
    if (box.type === 'moov') {
      if (box.end - box.start > MAX_INDEX_BYTES) return undefined;
      return new Uint8Array(await file.slice(box.start, box.end).arrayBuffer());
    }
    offset = box.end;
  }
  return undefined;
}

/**
 * Codec and size of a video, without loading the whole file. Undefined for other formats and unreadable
 * files.
 */
export async function readMp4VideoInfo(file: Blob): Promise<VideoStreamInfo | undefined> {
  try {
    const index = await findIndex(file);
    return index && parseVideoSampleEntry(index);
  } catch {
    return undefined;
  }
}

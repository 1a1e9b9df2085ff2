/** Limits the unpacked size, because the sender of a gift chooses the file. */
const MAX_BYTES = 64 * 1024 * 1024;

type Bytes = Uint8Array<ArrayBuffer>;

export async function inflate(bytes: Bytes, format: 'deflate' | 'deflate-raw'): Promise<Bytes> {
  let length = 0;
  const count = new TransformStream<Bytes, Bytes>({
    transform(chunk, output) {
      length += chunk.length;
      if (length > MAX_BYTES) throw new Error('The file unpacks to more than it may');
      output.enqueue(chunk);
    },
  });
  const stream = new Blob([bytes]).stream().pipeThrough(new DecompressionStream(format)).pipeThrough(count);
  return new Uint8Array(await new Response(stream).arrayBuffer());
}

const FOOT = 0x06054b50;
const FOOT_SIZE = 22;
const ENTRY = 0x02014b50;

/** Unpacks a zip archive. The keys are file names without folders. */
export async function unzip(bytes: Bytes): Promise<Map<string, Bytes>> {
  const view = new DataView(bytes.buffer, bytes.byteOffset, bytes.length);
  // The end record may be followed by a comment.
  let foot = bytes.length - FOOT_SIZE;
  while (view.getUint32(foot, true) !== FOOT) foot--;
  const files = new Map<string, Bytes>();
  let at = view.getUint32(foot + 16, true);
  for (let left = view.getUint16(foot + 10, true); left > 0; left--) {
    if (view.getUint32(at, true) !== ENTRY) throw new Error('The archive has a broken list of files');
    const [nameLength, extraLength, commentLength] = [28, 30, 32].map((field) =>
      view.getUint16(at + field, true),
    ) as [number, number, number];
    const nameEnd = at + 46 + nameLength;
    const name = new TextDecoder().decode(bytes.subarray(at + 46, nameEnd));
    const baseName = name.slice(name.lastIndexOf('/') + 1);
    if (baseName && !baseName.startsWith('.')) files.set(baseName, await fileAt(bytes, view, at));
    at = nameEnd + extraLength + commentLength;
  }
  return files;
}

/** Reads the file of an entry in the central directory. */
async function fileAt(bytes: Bytes, view: DataView, entry: number): Promise<Bytes> {
  const head = view.getUint32(entry + 42, true);
  const start = head + 30 + view.getUint16(head + 26, true) + view.getUint16(head + 28, true);
  const packed = bytes.subarray(start, start + view.getUint32(entry + 20, true));
  return view.getUint16(entry + 10, true) === 0 ? packed : inflate(packed, 'deflate-raw');
}

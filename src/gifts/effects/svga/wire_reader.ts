/** Reads the protocol buffers wire format. */
export class WireReader {
  constructor(
    private readonly bytes: Uint8Array<ArrayBuffer>,
    private at = 0,
    private readonly end = bytes.length,
  ) {}

  /** Calls `readField` for each field, which must read or skip the value. */
  each(readField: (field: number, wireType: number) => void) {
    while (this.at < this.end) {
      const tag = this.varint();
      readField(Math.floor(tag / 8), tag % 8);
    }
  }

  skip(wireType: number) {
    if (wireType === 0) this.varint();
    else if (wireType === 1) this.take(8);
    else if (wireType === 2) this.take(this.varint());
    else if (wireType === 5) this.take(4);
    else throw new Error(`Unsupported wire type ${wireType}`);
  }

  /** Negative numbers become 0. No field of these files can be negative. */
  varint(): number {
    let value = 0;
    for (let index = 0; index < 10; index++) {
      if (this.at >= this.end) throw new Error('Truncated varint');
      const byte = this.bytes[this.at++]!;
      value += (byte & 127) * 2 ** (7 * index);
      if (byte < 128) return value < 2 ** 63 ? value : 0;
    }
    throw new Error('Malformed varint');
  }

  float(): number {
    const { buffer, byteOffset } = this.bytes;
    return new DataView(buffer, byteOffset + this.take(4), 4).getFloat32(0, true);
  }

  data(): Uint8Array<ArrayBuffer> {
    const length = this.varint();
    const start = this.take(length);
    return this.bytes.subarray(start, start + length);
  }

  text(): string {
    return new TextDecoder().decode(this.data());
  }

  message(): WireReader {
    const length = this.varint();
    const start = this.take(length);
    return new WireReader(this.bytes, start, start + length);
  }

  /** Reads a message of float fields, numbered from 1. Missing fields are 0. */
  floats(count: number): number[] {
    const values = new Array<number>(count).fill(0);
    const message = this.message();
    message.each((field, wireType) => {
      if (wireType === 5 && field >= 1 && field <= count) values[field - 1] = message.float();
      else message.skip(wireType);
    });
    return values;
  }

  /** Advances by `length` bytes and returns their start. */
  private take(length: number): number {
    const start = this.at;
    if (length > this.end - start) throw new Error('Truncated message');
    this.at = start + length;
    return start;
  }
}

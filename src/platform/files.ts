import { AppError } from '@/core/values/errors';
import { askHost, callHost } from './host_channels';

/**
 * An object URL for pictures and players. SVG files get another type so that browsers do not draw them: even
 * a small SVG from a stranger can freeze the app.
 */
export const addressOf = (file: Blob): string =>
  URL.createObjectURL(
    file.type.startsWith('image/svg') ? file.slice(0, file.size, 'application/octet-stream') : file,
  );

/** A file on this device: picked, recorded, rendered or cached. */
export class LocalFile extends File {
  private url?: string;

  /** `name` is only needed for a blob without one. */
  static from(blob: Blob, name = blob instanceof File ? blob.name : ''): LocalFile {
    const lastModified = blob instanceof File ? blob.lastModified : Date.now();
    return new LocalFile([blob], name, { type: blob.type, lastModified });
  }

  /** An object URL for pictures and players. It stays valid until the page is closed. */
  get address(): string {
    this.url ??= addressOf(this);
    return this.url;
  }

  /** The bytes of the file or of a range. Throws an error for the user if the file no longer exists. */
  override async bytes(start = 0, end = this.size): Promise<Uint8Array<ArrayBuffer>> {
    try {
      return new Uint8Array(await this.slice(start, end).arrayBuffer());
    } catch {
      throw new AppError('文件不存在，请重新选择');
    }
  }

  /**
   * Throws if the file cannot be read. Call it before an upload: picked files can be deleted or changed at
   * any time.
   */
  async requireReadable(): Promise<void> {
    await this.bytes(0, 1);
  }
}

/** Saves a copy where the user can find it. Returns false if the user cancelled. */
export async function saveFile(file: LocalFile, name = file.name): Promise<boolean> {
  await file.requireReadable();
  return (await callHost('kelvaro/file_save', 'saveFileToDevice', { path: file, fileName: name })) === true;
}

/** Opens the file in another app or tab. Returns false if none can show it. */
export async function openFile(file: LocalFile, name = file.name): Promise<boolean> {
  await file.requireReadable();
  const args = { path: file, fileName: name, type: file.type };
  return (await askHost('kelvaro/file_open', 'openFile', args)) === true;
}

import { makeAutoObservable } from 'mobx';
import { QrCamera, readQr } from '@/platform/scanner';
import { openResourcePicker, reportPickFailure } from '@/ui_kit/files/resource_picker';
import { showInfoToast } from '@/ui_kit/overlays/toasts';
import type { ScreenScope } from '@/ui_kit/screen_model';
import { lightHaptic } from '@/ui_kit/theme/haptics';

export class QrScannerScreen {
  readonly camera: QrCamera;
  /** Whether a picture from the album is being read. The camera's codes are ignored meanwhile. */
  isRecognising = false;
  private isHandled = false;

  constructor(
    readonly scope: ScreenScope,
    private readonly close: (text: string) => void,
  ) {
    makeAutoObservable(this, {}, { autoBind: true, deep: false });
    this.camera = new QrCamera(this.see);
  }

  see(text: string) {
    if (!this.isRecognising) this.accept(text);
  }

  async pickPicture() {
    if (this.isRecognising || this.isHandled) return;
    const picked = await openResourcePicker(this.scope);
    const [picture] = picked.items;
    if (!picture) return reportPickFailure(picked, '图片');
    this.isRecognising = true;
    const text = await readQr(picture.file).catch(() => undefined);
    if (text) return this.accept(text);
    this.isRecognising = false;
    if (this.scope.isOpen) showInfoToast('未识别到二维码');
  }

  async toggleTorch() {
    await this.camera.toggleTorch().catch(() => showInfoToast('当前设备无法打开手电筒'));
  }

  /** The first code closes the page. */
  private accept(text: string) {
    if (this.isHandled) return;
    this.isHandled = true;
    lightHaptic();
    this.close(text);
  }
}

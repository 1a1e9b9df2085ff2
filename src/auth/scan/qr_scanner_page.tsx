import { observer } from 'mobx-react-lite';
import type { ScannerStatus } from '@/platform/scanner';
import { OverlayIconButton } from '@/ui_kit/basics/icon_buttons';
import { LoadingIndicator } from '@/ui_kit/basics/loading_indicator';
import { Tappable } from '@/ui_kit/basics/tappable';
import type { PageView } from '@/ui_kit/navigation';
import { useScreen } from '@/ui_kit/screen_model';
import type { Icon } from '@/ui_kit/theme/icon';
import { useBlackBars } from '@/ui_kit/theme/system_bars';
import CloseIcon from '~icons/ic/round-close';
import TorchOffIcon from '~icons/ic/round-flashlight-off';
import TorchOnIcon from '~icons/ic/round-flashlight-on';
import AlbumIcon from '~icons/ic/round-photo-library';
import { QrScannerScreen } from './qr_scanner_screen';
import './qr_scanner_page.css';

const FAILURES: Partial<Record<ScannerStatus, string>> = {
  refused: '未获得相机权限，请在系统设置中开启后重试',
  missing: '当前设备不支持相机扫码',
  failed: '相机打开失败，请返回后重试',
};

/** Closes with the text of the scanned code. */
export const QrScannerPage: PageView<object, string> = observer(({ close }) => {
  const { camera, isRecognising, pickPicture, toggleTorch } = useScreen(
    (scope) => new QrScannerScreen(scope, close),
  );
  useBlackBars();
  const failure = FAILURES[camera.status];
  return (
    <main className="scan-space relative size-full overflow-hidden bg-black text-white">
      <video ref={camera.film} muted playsInline className="absolute inset-0 size-full object-cover" />
      <div className="scan-layout absolute inset-0">
        <ScanWindow isLive={!failure} />
        {camera.status === 'starting' && <Notice text="正在打开相机…" isBusy />}
        {failure && <Notice text={failure} />}
        <div className="scan-controls flex flex-col items-center gap-28 px-24">
          <p className={`text-center text-13 text-white/80 ${failure ? 'invisible' : ''}`}>
            将二维码放入框内，即可自动识别
          </p>
          <div className="flex gap-48">
            <ControlButton icon={AlbumIcon} label="相册" onTap={pickPicture} />
            <TorchButton torch={camera.torch} onTap={toggleTorch} />
          </div>
        </div>
      </div>
      <header className="absolute inset-x-0 top-0 pt-safe">
        <div className="relative mt-4 flex h-48 items-center justify-center">
          <div className="absolute start-16">
            <OverlayIconButton icon={CloseIcon} label="关闭" onTap={close} />
          </div>
          <h1 className="text-16 font-black">扫一扫</h1>
        </div>
      </header>
      {isRecognising && (
        <div className="absolute inset-0 flex flex-col items-center justify-center gap-16 bg-black/60">
          <LoadingIndicator className="text-white" spinning ringSize={32} />
          <p className="text-14">正在识别二维码…</p>
        </div>
      )}
    </main>
  );
});

/** Dims everything around the viewfinder. Its line moves only while scanning. */
const ScanWindow = ({ isLive }: { isLive: boolean }) => (
  <div className="scan-window rounded-20 shadow-[0_0_0_100vmax_#0000009e]">
    <svg aria-hidden="true" viewBox="0 0 100 100" className="size-full overflow-visible">
      <path
        d="M0 14V7.5A7.5 7.5 0 0 1 7.5 0H14M86 0h6.5A7.5 7.5 0 0 1 100 7.5V14M100 86v6.5a7.5 7.5 0 0 1-7.5 7.5H86M14 100H7.5A7.5 7.5 0 0 1 0 92.5V86"
        fill="none"
        stroke="#9b8aff"
        strokeWidth="4"
        strokeLinecap="round"
        vectorEffect="non-scaling-stroke"
      />
    </svg>
    {isLive && (
      <div className="scan-line absolute inset-x-12 inset-y-0">
        <div className="h-2 bg-linear-to-r from-transparent via-[#9b8aff] to-transparent" />
      </div>
    )}
  </div>
);

const Notice = ({ text, isBusy = false }: { text: string; isBusy?: boolean }) => (
  <div className="scan-window flex flex-col items-center justify-center gap-14 px-24 text-center">
    {isBusy && <LoadingIndicator className="text-white" spinning ringSize={28} />}
    <p role="status" className="text-14">
      {text}
    </p>
  </div>
);

interface ControlButtonProps {
  icon: Icon;
  label: string;
  onTap: () => void;
}

const ControlButton = ({ icon: Drawing, label, onTap }: ControlButtonProps) => (
  <Tappable onTap={onTap} className="flex w-80 flex-col items-center gap-8 text-12">
    <span className="flex size-52 items-center justify-center rounded-full bg-white/16">
      <Drawing className="size-24" />
    </span>
    {label}
  </Tappable>
);

const TorchButton = ({ torch, onTap }: { torch: 'unavailable' | 'off' | 'on'; onTap: () => void }) => {
  if (torch === 'unavailable') return null;
  const isOn = torch === 'on';
  return (
    <ControlButton
      icon={isOn ? TorchOnIcon : TorchOffIcon}
      label={isOn ? '关闭手电筒' : '手电筒'}
      onTap={onTap}
    />
  );
};

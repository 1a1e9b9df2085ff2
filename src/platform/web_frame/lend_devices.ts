import { addFrame } from './add_frame';

export type DelegatedDevice = 'camera' | 'microphone' | 'location';

const POLICY_NAMES: Record<DelegatedDevice, string> = {
  camera: 'camera',
  microphone: 'microphone',
  location: 'geolocation',
};

export interface DelegatedFrame {
  /** Resolves once the frame has loaded, or with undefined if the devices are revoked before. */
  name: Promise<string | undefined>;
  revoke(): void;
}

/**
 * Lets pages of one origin use devices. What a frame may do is fixed when it loads, so the page borrows them from
 * another frame of its origin, which it finds by its name.
 */
export function delegateDevices(devices: readonly DelegatedDevice[], origin: string): DelegatedFrame {
  let answer: (name?: string) => void = () => {};
  const name = new Promise<string | undefined>((resolve) => {
    answer = resolve;
  });
  const frame = addFrame({
    hidden: true,
    name: crypto.randomUUID(),
    allow: devices.map((device) => POLICY_NAMES[device]).join('; '),
    src: `${origin}/kelvaro_page.js`,
    onload: () => answer(frame.name),
  });
  return {
    name,
    revoke() {
      frame.remove();
      answer();
    },
  };
}

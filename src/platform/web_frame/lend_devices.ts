import { addFrame } from './add_frame';

export type DelegatedDevice = 'camera' | 'microphone' | 'location';

const POLICY_NAMES: Record<DelegatedDevice, string> = {
  camera: 'camera',
  microphone: 'microphone',
  location: 'geolocation',
};

/**
 * Lets pages of one origin use devices. What a frame may do is fixed when it loads, so the page borrows them from
 * another frame of its origin, which it finds by its name. Remove the frame, and the devices stop.
 */
export function delegateDevices(
  devices: readonly DelegatedDevice[],
  origin: string,
): Promise<HTMLIFrameElement> {
  return new Promise((ready) => {
    const frame = addFrame({
      hidden: true,
      name: crypto.randomUUID(),
      allow: devices.map((device) => POLICY_NAMES[device]).join('; '),
      src: `${origin}/kelvaro_page.js`,
      onload: () => ready(frame),
    });
  });
}

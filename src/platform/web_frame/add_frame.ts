/** Adds a frame that runs no scripts. The caller removes it. */
export function addFrame(settings: Partial<HTMLIFrameElement>): HTMLIFrameElement {
  const frame = document.createElement('iframe');
  frame.sandbox.value = 'allow-same-origin';
  document.body.append(Object.assign(frame, settings));
  return frame;
}

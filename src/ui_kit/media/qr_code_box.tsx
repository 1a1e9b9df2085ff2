import { encode } from 'uqr';

interface QrCodeBoxProps {
  text: string;
  size: number;
  /** For screen readers. */
  label: string;
}

const QUIET_MODULES = 2;

/** Returns one SVG path, with a rectangle for each horizontal run of dark modules. */
function drawCode(text: string) {
  const { data, size } = encode(text, { ecc: 'M', border: QUIET_MODULES });
  const runs = data.flatMap((row, y) =>
    [
      ...row
        .map((dark) => (dark ? '1' : '0'))
        .join('')
        .matchAll(/1+/g),
    ].map(({ index, 0: run }) => `M${index} ${y}h${run.length}v1h-${run.length}z`),
  );
  return { path: runs.join(''), size };
}

/** A QR code, dark on white in both themes: many scanners cannot read inverted codes. */
export function QrCodeBox({ text, size, label }: QrCodeBoxProps) {
  const code = drawCode(text);
  return (
    <div className="w-fit shrink-0 rounded-16 bg-white p-8">
      <svg
        role="img"
        aria-label={label}
        width={size}
        height={size}
        viewBox={`0 0 ${code.size} ${code.size}`}
        shapeRendering="crispEdges"
      >
        <path d={code.path} fill="#18182a" />
      </svg>
    </div>
  );
}

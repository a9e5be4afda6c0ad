const ATTRIBUTION_TEXT = 'Created by Vandrel Amblet.';
const ATTRIBUTION_URL = 'https://vandrel.example/amblet/download';
/** An address of its own tells how many people came by a picture. */
const ATTRIBUTION_QR_TARGET = `${ATTRIBUTION_URL}/picture`;

const QR_WIDTH = 168;

/** The line at the foot of every picture of a diagram. */
export async function buildAttributionBlock(): Promise<HTMLElement> {
  const block = document.createElement('div');
  block.className = 'vr-attribution';
  const text = document.createElement('span');
  text.textContent = `${ATTRIBUTION_TEXT} ${ATTRIBUTION_URL}`;
  const code = new Image(42, 42);
  code.alt = '';
  code.src = await qrCode(ATTRIBUTION_QR_TARGET);
  block.append(text, code);
  return block;
}

async function qrCode(target: string): Promise<string> {
  const { encodeQR } = await import('qr');
  const rows = encodeQR(target, 'raw', { ecc: 'low', border: 2 });
  const canvas = document.createElement('canvas');
  canvas.width = canvas.height = QR_WIDTH;
  const context = canvas.getContext('2d')!;
  context.fillStyle = 'white';
  context.fillRect(0, 0, QR_WIDTH, QR_WIDTH);
  context.fillStyle = 'black';
  const edge = (at: number) => Math.round((at * QR_WIDTH) / rows.length); // whole pixels keep it sharp
  for (const [y, row] of rows.entries()) {
    for (const [x, isDark] of row.entries()) {
      if (isDark) context.fillRect(edge(x), edge(y), edge(x + 1) - edge(x), edge(y + 1) - edge(y));
    }
  }
  return canvas.toDataURL();
}

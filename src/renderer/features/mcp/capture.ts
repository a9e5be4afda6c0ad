import type { CaptureImage } from '../../../shared/page-commands.ts';
import { pause } from '../../../shared/pause.ts';
import { showWholeTables } from '../../components/rich-table/table-window.ts';
import { captureNodePng, captureRegionPng } from '../../lib/pictures/capture.ts';
import { dataUrl } from '../../lib/pictures/capture-picture.ts';

// Pictures for agents. What can't be drawn is refused by an error, whose message the agent reads.

/** Well within the time that an agent's command has. */
const DRAWN_WITHIN_MS = 15_000;

export async function captureTargetToPng(card: HTMLElement | null): Promise<CaptureImage> {
  if (!card) throw new Error('The diagram card is no longer mounted.');
  const givenUpAt = Date.now() + DRAWN_WITHIN_MS;
  // One that was only just chosen would be a picture of its spinner.
  while (card.querySelector('.vr-view-state[data-kind="loading"]')) {
    if (Date.now() > givenUpAt) throw new Error('The diagram is still being drawn. Try again in a moment.');
    await pause(50);
  }
  return toImage(await captureNodePng(card), 'Failed to render the diagram to PNG.');
}

/** All of the page that the user is on, or of the workspace tab in front, down to what is scrolled out of view. */
export async function captureContent(): Promise<CaptureImage> {
  const main = document.querySelector('main');
  if (!main) throw new Error('The main content region is not available to capture.');
  const panels = [...main.querySelectorAll<HTMLElement>('.vr-tab-panel')];
  const shown = panels.find((panel) => panel.checkVisibility()) ?? main;
  const showRowsInView = showWholeTables();
  try {
    return await toImage(await captureRegionPng(shown), SCREENSHOT_FAILED);
  } finally {
    showRowsInView();
  }
}

/** The window as the user sees it. Open dialogs stand beside the application's root, so the picture begins above it. */
export async function captureWindow(): Promise<CaptureImage> {
  const root = document.getElementById('root');
  if (!root) throw new Error('The application root is not available to capture.');
  return toImage(await captureRegionPng(document.body, { fullScroll: false }), SCREENSHOT_FAILED);
}

const SCREENSHOT_FAILED = 'Failed to render the screenshot to PNG.';

async function toImage(picture: Blob | null, refusal: string): Promise<CaptureImage> {
  if (!picture) throw new Error(refusal);
  const [, base64 = ''] = (await dataUrl(picture)).split(',');
  return { mimeType: 'image/png', base64 };
}

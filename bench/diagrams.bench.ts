/*
 * Measures in a browser how fast the diagrams of an entity are drawn, for entities of three sizes
 * on a gallery page. For each diagram it times the choice, the longest block meanwhile and the
 * pointing at a record; the detailed graph is also zoomed and searched for weak points. The clocks
 * run inside the page, so the traffic between this process and the browser stays out of the
 * figures. Some benchmarks report what the one before them has stored, so the consumer has to run
 * them in the order given.
 */
import type { Page } from 'playwright-core';
import type { Benchmark } from '../scripts/bench.ts';
import { GalleryServer } from '../test/kit/gallery-server.ts';
import { addWatchAnswers } from './measures.ts';

const FIRST = 'Overview';
/** A library draws it, and these records have no coordinates. */
const MAP = 'Geographic Map';

/** What must hold for an entity of this size. */
const ENTITIES = [
  { name: '1000 records', standsMs: 500, detailedMs: 1000 },
  { name: '5000 records', standsMs: 3000, detailedMs: 3000 },
  { name: 'a clique of 300', standsMs: 500, detailedMs: 1000 },
];

declare global {
  interface Window {
    /** Resolves when what was changed has been drawn. */
    drawn: () => Promise<void>;
  }
}

/**
 * Is sent to the page as source text, so it must not use anything from the surrounding module.
 */
const addDrawn = () => {
  window.drawn = async () => {
    // The third frame waits for the picture of the first.
    for (let frame = 0; frame < 3; frame++) {
      // A timeout set within the frame callback fires after the callback has returned, which
      // leaves the browser room to paint.
      await new Promise((resolve) => requestAnimationFrame(() => setTimeout(resolve)));
    }
  };
};

/**
 * A locator searches anew at each use, so it still holds after the card has been rendered again.
 */
const pickerOf = (page: Page) => page.locator('.vr-diagram-card > header button').last();

async function diagramNames(page: Page): Promise<string[]> {
  await pickerOf(page).click();
  const names = await page.locator('.vr-choice-row b').allTextContents();
  // The second click closes the list, since show opens it with a click of its own.
  await pickerOf(page).click();
  return names;
}

/** Chooses a diagram. Tells when it stood, and the longest time for which the page answered nobody meanwhile. */
async function show(page: Page, name: string): Promise<{ ms: number; blockedMs: number }> {
  await pickerOf(page).click();
  await page.locator('.vr-choice-row').first().waitFor();
  return page.evaluate(async (name) => {
    const rows = [...document.querySelectorAll<HTMLElement>('.vr-choice-row')];
    const row = rows.find((one) => one.querySelector('b')!.textContent === name)!;
    const content = document.querySelector('.vr-diagram-card-content')!;
    // Remembers the old drawing, which may stay in place for a while after the click. Without it
    // the wait could end at once.
    const before = content.querySelector('[role=img]');
    const stands = () => {
      const drawing = content.querySelector('[role=img]');
      // A diagram stands when there is a drawing, it is another element than before, and no
      // placeholder is left. Choosing the diagram already shown could therefore wait forever.
      return drawing && drawing !== before && !content.querySelector('.vr-diagram-placeholder');
    };
    // Watching starts before the click, so work done in the click handler is included.
    const blockedMs = window.watchAnswers();
    const start = performance.now();
    row.click();
    while (!stands()) await new Promise((resolve) => setTimeout(resolve, 2));
    await window.drawn();
    const ms = performance.now() - start;
    // The watcher runs on a little longer than the clock, so that it can still notice a block at
    // the very end.
    await new Promise((resolve) => setTimeout(resolve, 50));
    return { ms, blockedMs: blockedMs() };
  }, name);
}

/** Points at a record, as a table does whose row the pointer enters. */
const hover = (page: Page, recordId: string) =>
  page.evaluate(async (rid) => {
    const start = performance.now();
    // dispatchEvent calls the listeners before it returns, so their work counts. The wait for
    // three frames counts as well, up to some 50 ms at 60 Hz out of the 100 allowed.
    document.dispatchEvent(new CustomEvent('er:hover-record', { detail: { rid } }));
    await window.drawn();
    return performance.now() - start;
  }, recordId);

/** Switches the weak points on, until they are told, and off again. */
async function findWeakPoints(page: Page): Promise<{ ms: number; blockedMs: number }> {
  return page.evaluate(async () => {
    const buttons = [...document.querySelectorAll<HTMLElement>('.vr-diagram-action')];
    const toggle = buttons.find(({ textContent }) => textContent === 'Connection Points')!;
    const blockedMs = window.watchAnswers();
    const start = performance.now();
    toggle.click();
    while (!document.querySelector('.vr-health-tiles')) await new Promise((resolve) => setTimeout(resolve, 2));
    await window.drawn();
    const ms = performance.now() - start;
    await new Promise((resolve) => setTimeout(resolve, 50));
    // Switched off after the clock has stopped, so that the next run finds the same state.
    toggle.click();
    return { ms, blockedMs: blockedMs() };
  });
}

/** The longest frame while the wheel turns over the drawing. */
async function zoom(page: Page): Promise<number> {
  const { x, y, width, height } = (await page.locator('.vr-diagram-card-content [role=img]').boundingBox())!;
  await page.mouse.move(x + width / 2, y + height / 2);
  // The handle keeps the object in the page, where frames are counted on while the wheel is turned
  // from here.
  const frames = await page.evaluateHandle(() => {
    const seen = { times: [] as number[], isOver: false };
    const count = (time: number) => {
      seen.times.push(time);
      if (!seen.isOver) requestAnimationFrame(count);
    };
    requestAnimationFrame(count);
    return seen;
  });
  for (let turn = 0; turn < 60; turn++) {
    // Thirty turns one way and thirty back add up to zero, over at least 960 ms of waiting.
    await page.mouse.wheel(0, turn < 30 ? -40 : 40);
    await page.waitForTimeout(16);
  }
  return frames.evaluate((seen) => {
    seen.isOver = true;
    // The span divided by the gaps between frames: 61 times across 960 ms give 16 ms.
    return (seen.times.at(-1)! - seen.times[0]!) / (seen.times.length - 1);
  });
}

export async function* benchmarks(): AsyncGenerator<Benchmark> {
  const gallery = await GalleryServer.start();
  try {
    const page = await gallery.newPage();
    page.setDefaultTimeout(60_000);
    // Init scripts run when a page loads, so both have to be added before the gallery is opened.
    await page.addInitScript(addDrawn);
    await page.addInitScript(addWatchAnswers);
    await gallery.open('/diagrams');
    for (const { name: size, standsMs, detailedMs } of ENTITIES) {
      await page.getByRole('button', { name: size }).click();
      await page.waitForTimeout(1000);
      for (const name of await diagramNames(page)) {
        if (name === FIRST || name === MAP) continue;
        // Belongs to one diagram. It is filled by a run of the benchmark that times the drawing
        // and read by the one after it.
        let blockedMs = 0;
        const atMost = name === 'Detailed Graph' ? detailedMs : standsMs;
        const stands = async () => {
          const shown = await show(page, name);
          blockedMs = shown.blockedMs;
          return shown.ms;
        };
        // Its code is there already.
        await show(page, name);
        // Leads back to the first diagram, because show waits for a drawing that differs from the
        // one present.
        await show(page, FIRST);
        yield { name: `${size}: ${name}`, unit: 'ms', atMost, count: stands };
        yield { name: '  longest time without an answer', unit: 'ms', atMost: 200, count: async () => blockedMs };
        yield { name: '  a record under the pointer', unit: 'ms', atMost: 100, count: () => hover(page, 'r42') };
        await hover(page, '');
        if (name === 'Detailed Graph') {
          yield { name: '  a frame while zooming', unit: 'ms', atMost: 33, count: () => zoom(page) };
          const findsThem = async () => {
            const found = await findWeakPoints(page);
            // Replaces the value of the choice, which has been reported by then.
            blockedMs = found.blockedMs;
            return found.ms;
          };
          yield { name: '  its connection points', unit: 'ms', atMost: 3000, count: findsThem };
          yield { name: '  longest time without an answer', unit: 'ms', atMost: 200, count: async () => blockedMs };
        }
        await show(page, FIRST);
      }
    }
  } finally {
    await gallery.stop();
  }
}

/*
 * Measures how smoothly the records table works in a real browser: first rows, long tasks,
 * filtering, sorting, scrolling and dragging a column. The first benchmark opens the page that the
 * later ones go on using, so they have to be measured in the order of the yields. Frames are
 * counted in the page while the pointer moves from outside. A plain table is scrolled the same way
 * at the end, and the frame rates are judged as a share of its rate, which takes the speed of the
 * machine out of them.
 */
import type { Page } from 'playwright-core';
import type { Benchmark } from '../scripts/bench.ts';
import { GalleryServer } from '../test/kit/gallery-server.ts';

const ROWS = '.vr-row';
const BOX = '.vr-table-box';

/** How smoothly something moved. */
interface Motion {
  framesPerSecond: number;
  longestMs: number;
  /** Scroll events at which no row lay in the middle of the box. */
  blanks: number;
}

/** Counts animation frames in the page while the pointer does something with an element. */
async function watch(page: Page, selector: string, move: () => Promise<void>): Promise<Motion> {
  // A handle keeps the living object in the page. A returned copy would miss the frames still to
  // come, and isOver could not be set on it.
  const watching = await page.evaluateHandle((boxSelector) => {
    const box = document.querySelector(boxSelector)!;
    const frames: number[] = [];
    const motion = { blanks: 0, frames, isOver: false };
    // Taken once, so the box itself must stay in its place during the movement.
    const { left, top, width, height } = box.getBoundingClientRect();
    const look = () => {
      // Looks at a point 60 percent down the box. Rows marked aria-hidden do not count as content,
      // so the table is blank there if one of them or no row at all is hit.
      if (!document.elementFromPoint(left + width / 2, top + height * 0.6)?.closest('tr:not([aria-hidden])'))
        motion.blanks++;
    };
    box.addEventListener('scroll', look);
    const count = (time: number) => {
      frames.push(time);
      if (!motion.isOver) requestAnimationFrame(count);
    };
    requestAnimationFrame(count);
    return motion;
  }, selector);
  await move();
  return watching.evaluate((motion) => {
    motion.isOver = true;
    // Each length is the distance between two neighbouring times, so there is one fewer than
    // times. Frames at 0, 16, 32 and 80 ms give 16, 16 and 48: 37.5 frames a second, the longest
    // 48 ms.
    const lengths = motion.frames.slice(1).map((time, i) => time - motion.frames[i]!);
    const total = lengths.reduce((sum, length) => sum + length, 0);
    return { framesPerSecond: (1000 * lengths.length) / total, longestMs: Math.max(...lengths), blanks: motion.blanks };
  });
}

const WHEEL_TURNS = 150;

async function scroll(page: Page, selector: string): Promise<Motion> {
  const { x, y, width, height } = (await page.locator(selector).boundingBox())!;
  await page.mouse.move(x + width / 2, y + height * 0.6);
  return watch(page, selector, async () => {
    // The first 100 turns go from 60 to 258 pixels and add up to 15,900 downwards. The other 50 go
    // back 13,000, so with enough rows the way up ends before the top.
    for (let turn = 0; turn < WHEEL_TURNS; turn++) {
      // Down at growing speed, and up again as fast as a wheel that spins freely.
      await page.mouse.wheel(0, turn < 100 ? 60 + turn * 2 : -260);
      await page.waitForTimeout(16);
    }
  });
}

async function dragColumn(page: Page): Promise<Motion> {
  const { x, y } = (await page.locator('th').nth(1).boundingBox())!;
  await page.mouse.move(x + 20, y + 10);
  return watch(page, BOX, async () => {
    await page.mouse.down();
    for (let step = 0; step < 120; step++) {
      // The squared sine swings between 0 and 1, so the pointer goes up to 400 pixels to the right
      // and returns: farthest at about step 31, back at about step 63.
      await page.mouse.move(x + 20 + 400 * Math.sin(step / 20) ** 2, y + 10);
      await page.waitForTimeout(16);
    }
    await page.mouse.up();
  });
}

/** The same cells without anything that a table of ours does: what this machine can do right now. */
async function showPlainTable(page: Page): Promise<void> {
  // Replaces the whole document, so nothing can be measured on the records table after it.
  await page.setContent('<div id="plain" style="height: 600px; overflow: auto"><table></table></div>');
  await page.evaluate(() => {
    const cells = Array.from({ length: 28 }, (_, i) => `<td style="height: 34px; min-width: 172px">Cell ${i}</td>`);
    document.querySelector('table')!.innerHTML = `<tr>${cells.join('')}</tr>`.repeat(1500);
  });
}

/** Until the page has had nothing to do for a while; a busy machine never lets it come to rest. */
const settle = (page: Page) =>
  page.evaluate(async () => {
    // A quiet page is let go after about a second. A wait of 100 ms that takes more than 115 shows
    // that the page was busy and sets the count back; after ten seconds it ends in any case.
    const end = performance.now() + 10_000;
    for (let calm = 0; calm < 10 && performance.now() < end; calm++) {
      const start = performance.now();
      await new Promise((resolve) => setTimeout(resolve, 100));
      if (performance.now() - start > 115) calm = 0;
    }
  });

export async function* benchmarks(): AsyncGenerator<Benchmark> {
  const gallery = await GalleryServer.start();
  // Set by showRecords, thus only once the first benchmark has been measured; the code behind that
  // yield depends on it.
  let page: Page;
  let longTasks: number[] = [];
  const showRecords = async () => {
    page = await gallery.newPage();
    page.setDefaultTimeout(60_000);
    await gallery.open('/records');
    // Tasks as the browser sees them, from the arrival of the records on.
    const shown = page.evaluate(async (rowSelector) => {
      while (!document.querySelector(rowSelector)) await new Promise(requestAnimationFrame);
      // The timeout set within a frame runs after that frame, so the drawing of the rows is part
      // of the time.
      await new Promise((resolve) => requestAnimationFrame(() => setTimeout(resolve)));
      // Counts from the mark "records arrive" and not from the click, which leaves out what
      // happens before the records are there.
      return performance.now() - performance.getEntriesByName('records arrive')[0]!.startTime;
    }, ROWS);
    // The watch above is already running when this clicks, and is awaited only afterwards; started
    // later, it could miss the moment.
    await page.getByRole('button', { name: 'Show 100000' }).click();
    return shown;
  };
  try {
    yield { name: 'first rows of 100,000 records', limitMs: 400, measureMs: showRecords };
    await settle(page!);
    longTasks = await page!.evaluate(
      () =>
        new Promise<number[]>((resolve) => {
          const observer = new PerformanceObserver((list) => {
            const arrival = performance.getEntriesByName('records arrive')[0]!.startTime;
            resolve(list.getEntries().flatMap(({ startTime, duration }) => (startTime > arrival ? [duration] : [])));
          });
          // With buffered the observer also gets the long tasks from before it was made. Those up
          // to the arrival of the records are filtered out above.
          observer.observe({ type: 'longtask', buffered: true });
        }),
    );
    // Longest first, so index 1 is the second longest. If there is just one, the benchmark gives
    // 0.
    longTasks.sort((a, b) => b - a);
    // The longest one sorts the rows.
    yield { name: 'longest task after it but the sort', unit: 'ms', atMost: 50, count: async () => longTasks[1] ?? 0 };

    // Moves through the letters of "meier", so each measurement makes the filter longer by one
    // key; the word has enough for five.
    let typed = 0;
    const search = page!.getByPlaceholder('Filter records…');
    await search.focus();
    yield {
      name: 'a key typed into the filter, until its rows are drawn',
      limitMs: 100,
      async measureMs() {
        await settle(page);
        // The promise is wrapped in an object because evaluateHandle would wait for a bare one,
        // and the key that fulfils it is only pressed afterwards.
        const drawn = await page.evaluateHandle(() => ({
          ms: new Promise<number>((resolve) => {
            const pressed = () => {
              const start = performance.now();
              requestAnimationFrame(() => setTimeout(() => resolve(performance.now() - start)));
            };
            // In the capture phase on the window it runs before the handlers of the field, so
            // their work is counted too.
            addEventListener('keydown', pressed, { once: true, capture: true });
          }),
        }));
        await page.keyboard.press('meier'[typed++]!);
        return drawn.evaluate(({ ms }) => ms);
      },
    };
    // Empties the filter again, so that sorting and scrolling have all the records before them.
    await search.fill('');

    // With 'head' one drawn frame is enough; with 'rows' it goes on until another text stands in
    // the first row. Sorting by that column must therefore bring a different record to the top.
    const sortBy = (column: string, until: 'head' | 'rows') => async () => {
      await settle(page);
      return page.evaluate(
        async ([name, part]) => {
          const button = [...document.querySelectorAll<HTMLElement>('th button')].find(
            (one) => one.textContent === name,
          )!;
          const first = () => document.querySelector('[aria-rowindex="2"]')?.textContent;
          const before = first();
          const start = performance.now();
          button.click();
          // The loop tests after the wait, so at least one frame is drawn in both cases.
          do await new Promise((resolve) => requestAnimationFrame(() => setTimeout(resolve)));
          while (part === 'rows' && first() === before);
          return performance.now() - start;
        },
        [column, until] as const,
      );
    };
    // One that was never sorted by: later ones know the order.
    yield { name: 'sort by e-mail', unit: 'ms', atMost: 500, count: sortBy('Email', 'rows') };
    yield { name: 'until its head tells', unit: 'ms', atMost: 100, count: sortBy('Phone', 'head') };
    await settle(page!);

    // Both movements have to be done before the plain table takes the place of the page.
    const scrolled = await scroll(page!, BOX);
    const dragged = await dragColumn(page!);
    await showPlainTable(page!);
    const plain = await scroll(page!, '#plain');
    // Gives percent of the plain table's rate: 48 frames beside 60 are 80, just enough for the
    // limits below.
    const share = (motion: Motion) => async () => (100 * motion.framesPerSecond) / plain.framesPerSecond;
    yield { name: 'frames of a plain table of 1,500 rows', unit: 'a second', count: async () => plain.framesPerSecond };
    yield { name: 'its longest frame', unit: 'ms', count: async () => plain.longestMs };
    yield { name: 'frames while scrolling, beside it', unit: '%', atLeast: 80, count: share(scrolled) };
    yield { name: 'longest frame', unit: 'ms', atMost: 50, count: async () => scrolled.longestMs };
    yield { name: 'white instead of rows', unit: 'times', atMost: 0, count: async () => scrolled.blanks };
    yield { name: 'frames while dragging a column', unit: '%', atLeast: 80, count: share(dragged) };
    yield { name: 'longest frame', unit: 'ms', atMost: 50, count: async () => dragged.longestMs };
  } finally {
    await gallery.stop();
  }
}

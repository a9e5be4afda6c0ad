import { isDev } from './build-mode.ts';
import { persistence } from './persistence/index.ts';
import type { Shell } from './shell/shell.ts';
import type { ShellWindow } from './shell/window.ts';
import { boundsAreVisible, rememberBounds } from './window-bounds.ts';

const DEFAULT_WIDTH = 1280;
const DEFAULT_HEIGHT = 800;
const MIN_SIZE = { minWidth: 960, minHeight: 600 };

/** Opens the main window where the user left it. */
export async function createWindow(shell: Shell): Promise<ShellWindow> {
  const saved = persistence.windowBoundsGet();
  const window = await shell.createWindow({
    ...MIN_SIZE,
    theme: persistence.getTheme(),
    width: saved?.width ?? DEFAULT_WIDTH,
    height: saved?.height ?? DEFAULT_HEIGHT,
    ...(saved?.x !== undefined && saved.y !== undefined && { position: { x: saved.x, y: saved.y } }),
    maximized: saved?.isMaximized ?? false,
    // In a build for users, whoever can set it could put a page of theirs in the place of ours.
    ...(isDev && process.env.VANDREL_DEV_SERVER && { devServerUrl: process.env.VANDREL_DEV_SERVER }),
  });

  // The displays are known only now; a place on a monitor that is gone is given up before anybody looks for the window.
  if (saved) {
    const displays = await shell.displays();
    if (
      !boundsAreVisible(
        saved,
        displays.map(({ workArea }) => workArea),
      )
    ) {
      const { x, y } = (displays.find(({ primary }) => primary) ?? displays[0])?.workArea ?? { x: 0, y: 0 };
      await window.setBounds({ x, y, width: DEFAULT_WIDTH, height: DEFAULT_HEIGHT });
    }
  }

  const memory = rememberBounds(
    () => ({ ...window.normalBounds(), isMaximized: window.isMaximized() }),
    persistence.windowBoundsSet,
  );
  window.on('boundsChanged', memory.movedOrResized);
  window.on('maximizedChanged', memory.maximizedOrRestored);
  window.on('closed', memory.closed);
  return window;
}

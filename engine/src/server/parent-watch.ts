/**
 * Calls back once when the program that started this process is gone, for instance after a crash. That may already be so
 * before this process looks for the first time: callers therefore name themselves in `VANDREL_PARENT_PID`.
 */
export function watchParent(onGone: () => void): void {
  const parent = Number(process.env.VANDREL_PARENT_PID) || process.ppid;
  // Elsewhere an orphan gets a new parent; on Windows it keeps the number of the old one.
  const isThere = () => process.ppid === parent && isRunning(parent);
  if (!isThere()) {
    onGone();
    return;
  }
  const watch = setInterval(() => {
    if (isThere()) return;
    clearInterval(watch);
    onGone();
  }, 1_000);
  watch.unref();
}

function isRunning(pid: number): boolean {
  try {
    process.kill(pid, 0);
    return true;
  } catch (error) {
    return (error as NodeJS.ErrnoException).code !== 'ESRCH';
  }
}

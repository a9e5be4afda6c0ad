/** Calls back once when the process that started this one is gone, for instance after a crash. */
export function watchParent(onGone: () => void): void {
  const parent = process.ppid;
  const watch = setInterval(() => {
    // Elsewhere an orphan gets a new parent; on Windows it keeps the number of the old one.
    if (process.ppid === parent && isRunning(parent)) return;
    clearInterval(watch);
    onGone();
  }, 2_000);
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

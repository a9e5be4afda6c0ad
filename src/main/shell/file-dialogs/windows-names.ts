/**
 * Whether Windows stores a file under this name. What is written to others is lost without an error: after a colon it
 * lands in a hidden part of another file, and under the name of a device nowhere.
 */
export function isWindowsName(name: string): boolean {
  // biome-ignore lint/suspicious/noControlCharactersInRegex: they are what is looked for
  const hasForbidden = /[<>:"/\\|?*\u0000-\u001f]|[. ]$/.test(name);
  return !hasForbidden && !/^(con|prn|aux|nul|com\d|lpt\d) *(\.|$)/i.test(name);
}

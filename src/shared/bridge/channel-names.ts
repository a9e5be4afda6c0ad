/** What a message is called on its way between the processes: "vandrel:profiles:list" for "profiles.list". */
export function channelOf(name: string): string {
  const end = name.lastIndexOf('.');
  return `vandrel:${name.slice(0, end)}:${name.slice(end + 1)}`;
}

/** Sets an entry at the newest end of the map, and lets the oldest go beyond `max`: a Map keeps the order of its keys. */
export function remember<Key, Value>(map: Map<Key, Value>, key: Key, value: Value, max: number): Value {
  map.delete(key);
  map.set(key, value);
  for (const oldest of map.keys()) {
    if (map.size <= max) break;
    map.delete(oldest);
  }
  return value;
}

/**
 * The time, in milliseconds since 1970. It is the engine's own `Date` and nothing beside it, so a test
 * that sets that one clock (`jest.setSystemTime`, `page.clock`) sets it for the rules of `core` as well.
 */
export function now(): number {
  return Date.now()
}

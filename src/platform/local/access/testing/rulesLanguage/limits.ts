/** The limits that the service documents for rules. */

export const LIMITS = {
  sourceBytes: 256 * 1024,
  matchDepth: 10,
  pathSegments: 100,
  wildcards: 20,
  parameters: 7,
  bindings: 10,
  callDepth: 20,
  expressions: 1_000,
  lookups: 10,
  lookupsOfBatch: 20,
}

/** They look a document up, and take its path. */
export const LOOKUPS = ['get', 'exists']

/** The answer to a name that somebody said: one record, several that it may mean, or the nearest. */
export type Lookup<Row> =
  | { readonly status: 'found'; readonly item: Row; readonly via: 'id' | 'notebook' | 'name' }
  | { readonly status: 'ambiguous'; readonly candidates: readonly Row[] }
  | { readonly status: 'missing'; readonly nearest: readonly Row[] }

/** Somebody may say an id instead, which he has from an earlier answer. It then decides alone. */
export type Spoken = { readonly id?: string | null; readonly name?: string | null }

export const MOST_CANDIDATES = 6

export const MOST_NEAR_NAMES = 4

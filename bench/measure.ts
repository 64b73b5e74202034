/**
 * What a benchmark is. Every other file directly in this folder that exports a `Benchmark` as its default
 * is run by `npm run bench`, each in a process of its own. What benchmarks share lives in `support/`.
 */

type Target = { readonly atLeastTimesFaster: number } | { readonly atMostTimesSlower: number }

/** Our work beside the same work done by something we did not write, measured in the same run. */
export type Comparison = {
  readonly what: string
  readonly oursMs: number
  readonly against: string
  readonly theirsMs: number
  readonly target?: Target
}

/** A figure that stands alone: a limit in time or size, or one share of a whole. */
export type Reading = {
  readonly what: string
  readonly value: number
  readonly unit: string
  readonly atMost?: number
}

export type Finding = Comparison | Reading

export type Benchmark = () => Finding[] | Promise<Finding[]>

export function median(values: readonly number[]): number {
  return values.toSorted((a, b) => a - b)[Math.floor(values.length / 2)] ?? Number.NaN
}

/**
 * The median time of `work` in milliseconds. `prepare` runs before each round, off the clock:
 * give every round new lists there, or a result remembered from the first one is all that is measured.
 */
export async function timeOf<Input = undefined>(
  work: (input: Input) => unknown,
  { rounds = 7, prepare }: { rounds?: number; prepare?: () => Input | Promise<Input> } = {},
): Promise<number> {
  const times: number[] = []
  for (let round = 0; round < rounds; round++) {
    const input = (await prepare?.()) as Input
    const start = performance.now()
    await work(input)
    times.push(performance.now() - start)
  }
  return median(times)
}

/** Nothing when the time passes first. The work goes on then, but nobody hears any more how it ends. */
export function answerWithin<Answer>(limitMs: number, answer: Promise<Answer>): Promise<Answer | undefined> {
  let timer: ReturnType<typeof setTimeout> | undefined
  const outOfTime = new Promise<undefined>((resolve) => {
    timer = setTimeout(() => resolve(undefined), limitMs)
  })
  return Promise.race([answer, outOfTime]).finally(() => clearTimeout(timer))
}

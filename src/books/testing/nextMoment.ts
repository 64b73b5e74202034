/** What is written now and after it doesn't have the same time. */
export const nextMoment = (): Promise<void> => new Promise((resolve) => setTimeout(resolve, 3))

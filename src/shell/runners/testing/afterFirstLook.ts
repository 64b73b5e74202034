import * as runners from '@/shell/runners/followLateRecords'

/** Starts a runner, and waits until it has looked for late records once. Only its listening can find what comes in from then on. */
export function afterFirstLook<Started>(start: () => Started | Promise<Started>): Promise<Started> {
  const { followLateRecords } = runners
  jest.spyOn(Math, 'random').mockReturnValue(0)
  return new Promise((resolve) => {
    jest
      .spyOn(runners, 'followLateRecords')
      .mockImplementationOnce((work, lateIn) =>
        followLateRecords(() => work().finally(() => resolve(started)), lateIn),
      )
    const started = start()
  })
}

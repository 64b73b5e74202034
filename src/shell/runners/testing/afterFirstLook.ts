import * as runners from '@/shell/runners/followLateRecords'

/** Starts a runner, which looks for late records at its earliest, and ends once it has: it finds by itself what comes in from then on. */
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

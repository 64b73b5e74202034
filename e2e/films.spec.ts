/*
 * Publishes one film for the shop's trade and follows its offer from the home until it has been
 * watched. The page draws and records a small film itself, and routes stand in for the video
 * server, first with a broken file and then with the real one. The steps depend on their order:
 * opening the film's page must leave the offer standing, and only playing it ends the offer and
 * marks the row.
 */
import { expect, type Page, test } from '@playwright/test'

import { expectAccessible } from './support/accessibility'
import { button, openTab, signUpAndSetUp } from './support/app'
import { publishFilms } from './support/seed'

test.use({ viewport: { width: 360, height: 740 } })

/**
 * The id and version make up the addresses routed below, and 112 seconds are shown as two minutes.
 */
const FILM = {
  id: 'retail',
  businessTypes: ['retail'],
  title: 'سابرل للتجارة العامة',
  seconds: 112,
  version: 3,
} as const

/**
 * Both travel as data URLs, since what the browser hands back to the test must be serializable,
 * and a Blob is not.
 */
type Files = { readonly film: string; readonly poster: string }

/** Two seconds of a moving square, filmed by the browser itself. */
async function makeFilm(page: Page): Promise<Record<keyof Files, Buffer>> {
  const made = await page.evaluate(async (): Promise<Files> => {
    const canvas = Object.assign(document.createElement('canvas'), { width: 180, height: 390 })
    const pen = canvas.getContext('2d')
    const draw = (at: number) => {
      if (!pen) return
      // The ground is painted over first, which wipes out the square of the frame before.
      pen.fillStyle = '#2247c7'
      pen.fillRect(0, 0, 180, 390)
      pen.fillStyle = '#ffffff'
      // The square stays inside the picture: at the last step, 19, it reaches from 114 to 174 of
      // 180.
      pen.fillRect(at * 6, 120, 60, 60)
    }
    draw(10)
    const poster = canvas.toDataURL('image/jpeg')

    // Ten frames a second, to match a drawing every 100 ms.
    const recorder = new MediaRecorder(canvas.captureStream(10), { mimeType: 'video/webm' })
    const pieces: Blob[] = []
    // Started without a time slice, the recorder gives its data when it is stopped, before the
    // stop event. So the pieces are complete once that event has come, and both handlers are set
    // before the start.
    recorder.ondataavailable = ({ data }) => pieces.push(data)
    const hasStopped = new Promise((resolve) => recorder.addEventListener('stop', resolve))
    recorder.start()
    // 20 steps of 100 ms make the two seconds.
    for (let at = 0; at < 20; at++) {
      draw(at)
      await new Promise((resolve) => setTimeout(resolve, 100))
    }
    recorder.stop()
    await hasStopped

    const film = await new Promise<string>((resolve) => {
      const reader = new FileReader()
      reader.onload = () => resolve(String(reader.result))
      reader.readAsDataURL(new Blob(pieces))
    })
    return { film, poster }
  })
  // What follows the comma of a data URL is the base64 of the file.
  const bytesOf = (dataUrl: string) => Buffer.from(dataUrl.slice(dataUrl.indexOf(',') + 1), 'base64')
  return { film: bytesOf(made.film), poster: bytesOf(made.poster) }
}

const playedSeconds = (page: Page) =>
  page.locator('video').evaluate((video: HTMLVideoElement) => video.currentTime)

test('the film of his trade is offered to a newcomer, played, and marked as watched', async ({ page }) => {
  test.slow()
  await signUpAndSetUp(page)
  await openTab(page, 'حسابي')
  await expect(button(page, 'شروحات بالفيديو')).toBeHidden()

  // Films and routes must be in place before the home is loaded, or there would be nothing to
  // offer.
  await publishFilms(page, [FILM])
  const { film, poster } = await makeFilm(page)
  await page.route('**/videos/retail.jpg?v=3', (route) =>
    route.fulfill({ contentType: 'image/jpeg', body: poster }),
  )
  // These bytes are no video, so the first attempt to play must fail.
  await page.route('**/videos/retail.mp4?v=3', (route) =>
    route.fulfill({ contentType: 'video/mp4', body: 'half a film' }),
  )
  await page.goto('/home')

  const startRow = page.getByRole('button', { name: /^شاهد كيف تعمل سابرل مع محلّك/ })
  // The whole name is compared, so nothing may follow it yet. Once the film is watched, a suffix
  // does, and the pattern of the row matches both.
  await expect(startRow).toHaveAccessibleName('شاهد كيف تعمل سابرل مع محلّك')
  await expectAccessible(page)
  await page.getByRole('button', { name: /^التالي، 1 من/ }).click()
  await expect(page.getByText('سابرل للتجارة العامة في دقيقتين. تجدها أيضًا في حسابي.')).toBeVisible()
  await expectAccessible(page)

  await test.step('looking at its page does not end the offer', async () => {
    await button(page, 'شاهد').click()
    await expect(page.getByRole('heading', { name: FILM.title })).toBeVisible()
    await expectAccessible(page)
    await button(page, 'تم').click()
    await expect(page.getByText('جولة سريعة بالفيديو')).toBeVisible()
  })

  await test.step('where it does not play the page says so, and it plays when asked again', async () => {
    await button(page, `شاهد ${FILM.title}`).click()
    await button(page, `تشغيل ${FILM.title}`).click()
    await expect(page.getByText(/^تعذّر تشغيل الفيديو/)).toBeVisible()
    await expectAccessible(page)

    await page.unroute('**/videos/retail.mp4?v=3')
    // The address ends in mp4, but the recording is webm and is served as such.
    await page.route('**/videos/retail.mp4?v=3', (route) =>
      route.fulfill({ contentType: 'video/webm', body: film }),
    )
    await button(page, 'أعد المحاولة').click()
    // A time that moves on proves that the film really plays. Half a second is well within its
    // two.
    await expect.poll(() => playedSeconds(page)).toBeGreaterThan(0.5)
    await expect(page.getByLabel('يجري تحميل الفيديو')).toBeHidden()
  })

  await test.step('the offer has ended, and the film is marked', async () => {
    await button(page, 'تم').click()
    await expect(page.getByText('جولة سريعة بالفيديو')).toBeHidden()
    await expect(startRow).toHaveAccessibleName('شاهد كيف تعمل سابرل مع محلّك، تمت المشاهدة')
    await openTab(page, 'حسابي')
    await button(page, 'شروحات بالفيديو').click()
    await button(page, `${FILM.title}، دقيقتين`).click()
    await expect(page).toHaveURL('/walkthrough/retail')
  })

  // Only the film with the id retail was published.
  await page.goto('/walkthrough/cafe')
  await expect(page.getByText('هذا الفيديو غير موجود')).toBeVisible()
})

/*
 * Prints HTML through the phone's print module, or has it made into a PDF that goes to the share
 * sheet. Sizes arrive in millimetres and are handed over in points. The height of a roll is found
 * by rendering it as a bare block on very low pages and counting them; that PDF is thrown away,
 * while a shared one is first moved to a file with a readable name.
 */
import { Asset } from 'expo-asset'
import { Directory, File, Paths } from 'expo-file-system'
import { printAsync, printToFileAsync } from 'expo-print'
import { isAvailableAsync, shareAsync } from 'expo-sharing'

import type * as Browser from './paper'

/**
 * The type is the literal 2 of the browser's constant, so another height here would not compile.
 */
const PROBE_MM: typeof Browser.PROBE_MM = 2

const NO_MARGINS = { top: 0, right: 0, bottom: 0, left: 0 }

/**
 * An inch is 72 points or 25.4 mm, and the result is kept to hundredths: 80 mm gives 226.77, and 2
 * mm gives 5.67.
 */
const points = (mm: number) => Math.round(((mm * 72) / 25.4) * 100) / 100

/** Shows nothing but a block as high as the tallest part of the roll, so that the pages tell its height. */
const PROBE_SCRIPT = `<script>
function probe() {
  var copies = [].slice.call(document.querySelectorAll('.kd-copy'))
  var old = document.getElementById('kd-probe')
  if (old) old.style.display = 'none'
  copies.forEach(function (copy) { copy.style.display = '' })
  var first = copies[0] || document.body
  var parts = first.children.length ? [].slice.call(first.children) : [first]
  var sizes = parts.map(function (part) { return part.getBoundingClientRect() })
  var width = Math.max.apply(null, sizes.map(function (size) { return size.width }))
  var height = Math.max.apply(null, sizes.map(function (size) { return size.height }))
  copies.forEach(function (copy) { copy.style.display = 'none' })
  var block = old || document.body.appendChild(document.createElement('div'))
  block.id = 'kd-probe'
  block.style.cssText =
    'display:block;margin:0;padding:0;width:' + Math.ceil(width) + 'px;height:' + Math.ceil(height) + 'px'
}
window.addEventListener('load', function () {
  probe()
  if (document.fonts) document.fonts.ready.then(probe)
})
</script>`

/**
 * The script must stand inside the page to replace the roll by its block, so HTML without a
 * closing body tag would be counted as it is. A part 100 mm high fills about 50 pages.
 */
export const countProbePages: typeof Browser.countProbePages = async (html, widthMm) => {
  const { uri, numberOfPages } = await printToFileAsync({
    html: html.replace('</body>', () => `${PROBE_SCRIPT}</body>`),
    width: points(widthMm),
    height: points(PROBE_MM),
    margins: NO_MARGINS,
  })
  // Only the count is wanted, and each measuring would otherwise leave a PDF behind.
  discard(new File(uri))
  return numberOfPages
}

/**
 * A rejection of the print module goes on to the caller, so "printed" comes back only when it
 * resolves.
 */
export const printPage: typeof Browser.printPage = async ({ html, widthMm, heightMm }) => {
  await printAsync({ html, width: points(widthMm), height: points(heightMm) })
  return 'printed'
}

export const sharePage: typeof Browser.sharePage = async (page, name, dialogTitle) => {
  const file = named(new File(await pdfOf(page)), name)
  if (await isAvailableAsync())
    await shareAsync(file.uri, { mimeType: 'application/pdf', UTI: 'com.adobe.pdf', dialogTitle })
}

async function pdfOf({ html, widthMm, heightMm, isRoll }: Browser.PrintablePage): Promise<string> {
  const size = { html, width: points(widthMm), height: points(heightMm) }
  // A roll is printed to its edges; for other pages the margins are left to the print module.
  const { uri } = await printToFileAsync(isRoll ? { ...size, margins: NO_MARGINS } : size)
  return uri
}

/** Its receiver sees the name. One that can't be given leaves the file as it is. */
function named(file: File, name: string): File {
  try {
    const folder = new Directory(Paths.cache, 'share')
    folder.create({ intermediates: true, idempotent: true })
    const place = new File(folder, name)
    // A PDF shared earlier under the same name would stand in the way of the move.
    if (place.exists) place.delete()
    file.move(place)
  } catch (error) {
    console.warn('pdf name', error)
  }
  // The move also changes the address that this object holds, so the caller shares the new place,
  // or the old one if the move failed.
  return file
}

function discard(file: File): void {
  try {
    file.delete()
  } catch {
    // The system clears the cache by itself.
  }
}

/** The file itself, as the page on the phone can reach no other. */
export const addressOfFile: typeof Browser.addressOfFile = async (bundled) => {
  const { localUri } = await Asset.fromModule(bundled).downloadAsync()
  if (!localUri) throw new Error('A bundled face is missing.')
  return `data:font/woff2;base64,${await new File(localUri).base64()}`
}

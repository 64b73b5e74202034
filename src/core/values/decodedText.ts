/** The text of a file that another program wrote. Older Arabic programs write one byte for each letter. */

/** What the upper half of the bytes stands for in Windows-1256. Phones decode UTF-8 alone. */
const WINDOWS_1256 =
  '€پ‚ƒ„…†‡ˆ‰ٹ‹Œچژڈگ‘’“”•–—ک™ڑ›œ\u200C\u200Dں' +
  '\u00A0،¢£¤¥¦§¨©ھ«¬\u00AD®¯°±²³´µ¶·¸¹؛»¼½¾؟' +
  'ہءآأؤإئابةتثجحخدذرزسشصض×طظعغـفقك' +
  'àلâمنهوçèéêëىيîï\u064B\u064C\u064D\u064Eô\u064F\u0650÷\u0651ù\u0652ûü\u200E\u200Fے'

const PIECE = 10_000

/** UTF-8 where the bytes are that, else Windows-1256. What Excel calls Unicode text begins with a mark of its own. */
export function decodedText(bytes: Uint8Array): string {
  const isWide = bytes[0] === 0xff && bytes[1] === 0xfe
  if (isWide) return textOf(new Uint16Array(bytes.slice().buffer, 0, bytes.length >> 1))
  const text = new TextDecoder().decode(bytes)
  if (!text.includes('\uFFFD')) return text
  return textOf(Uint16Array.from(bytes, (byte) => (byte < 128 ? byte : WINDOWS_1256.charCodeAt(byte - 128))))
}

/** In pieces, for no function takes a whole file of arguments. */
function textOf(letters: Uint16Array): string {
  const pieces: string[] = []
  for (let at = 0; at < letters.length; at += PIECE) {
    pieces.push(String.fromCharCode(...letters.subarray(at, at + PIECE)))
  }
  return pieces.join('')
}

/** The text of a file that another program wrote. Older Arabic programs write one byte for each letter. */

/** What the upper half of the bytes stands for in Windows-1256. Phones decode UTF-8 alone. */
const WINDOWS_1256 =
  '€پ‚ƒ„…†‡ˆ‰ٹ‹Œچژڈگ‘’“”•–—ک™ڑ›œ\u200C\u200Dں' +
  '\u00A0،¢£¤¥¦§¨©ھ«¬\u00AD®¯°±²³´µ¶·¸¹؛»¼½¾؟' +
  'ہءآأؤإئابةتثجحخدذرزسشصض×طظعغـفقك' +
  'àلâمنهوçèéêëىيîï\u064B\u064C\u064D\u064Eô\u064F\u0650÷\u0651ù\u0652ûü\u200E\u200Fے'

/** UTF-8 where the bytes are that, else Windows-1256. */
export function decodedText(bytes: Uint8Array): string {
  const text = new TextDecoder().decode(bytes)
  return text.includes('\uFFFD') ? arabicWindowsText(bytes) : text
}

function arabicWindowsText(bytes: Uint8Array): string {
  const pieces: string[] = []
  let piece = ''
  for (const byte of bytes) {
    piece += byte < 128 ? String.fromCharCode(byte) : WINDOWS_1256[byte - 128]
    if (piece.length >= 10_000) {
      pieces.push(piece)
      piece = ''
    }
  }
  return pieces.join('') + piece
}

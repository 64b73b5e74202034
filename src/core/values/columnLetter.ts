/** The letters by which spreadsheet programs call a column that is counted from 0: A … Z, AA, AB … */
export function columnLetter(index: number): string {
  const letter = String.fromCharCode(65 + (index % 26))
  return index < 26 ? letter : columnLetter(Math.floor(index / 26) - 1) + letter
}

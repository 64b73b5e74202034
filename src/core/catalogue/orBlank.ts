/** For a grid of sizes and colours. A style without sizes has one row, and one without colours has one column. */
export const orBlank = (names: readonly string[]): readonly string[] => (names.length > 0 ? names : [''])

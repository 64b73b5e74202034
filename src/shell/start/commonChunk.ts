/** In a web export, what several routes share is not part of the page (see `plugins/withLateCommonChunk.js`). */

type LoadChunk = (url: string) => Promise<void>

declare global {
  var COMMON_CHUNK_URL: string | undefined
  /** Metro's hook for fetching a chunk. It fetches each once, and again after a failure. */
  var __loadBundleAsync: LoadChunk
}

/** One after the other: a route that is run before what it imports has arrived stays broken until a reload. */
export function loadCommonChunkBeforeOthers(): void {
  const { COMMON_CHUNK_URL: common, __loadBundleAsync: load } = globalThis
  if (common) globalThis.__loadBundleAsync = (url) => load(common).then(() => load(url))
}

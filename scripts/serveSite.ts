/**
 * `npm run serve [folder] [port]`: serves the built site as a host should. Every address that is no file is answered
 * by the one page, a file with its content's mark in its name is kept for good, and all go out compressed.
 */
import { createReadStream, existsSync, statSync } from 'node:fs'
import { createServer, type IncomingMessage, type Server, type ServerResponse } from 'node:http'
import { extname, join } from 'node:path'
import { pipeline } from 'node:stream'

const TYPES = new Map([
  ['.html', 'text/html; charset=utf-8'],
  ['.js', 'text/javascript; charset=utf-8'],
  ['.json', 'application/json'],
  ['.webmanifest', 'application/manifest+json'],
  ['.svg', 'image/svg+xml'],
  ['.png', 'image/png'],
  ['.webp', 'image/webp'],
  ['.ico', 'image/x-icon'],
  ['.wasm', 'application/wasm'],
  ['.woff2', 'font/woff2'],
  ['.ttf', 'font/ttf'],
])

const HAS_MARK = /[.-][0-9a-f]{32}[.@]/

const isFile = (path: string) => existsSync(path) && statSync(path).isFile()

/** From the root, so that none leads out of the folder. */
function addressOf({ url = '/' }: IncomingMessage): string {
  try {
    return join('/', decodeURIComponent(new URL(url, 'http://site').pathname))
  } catch {
    return '/'
  }
}

function answer(folder: string, request: IncomingMessage, response: ServerResponse): void {
  const address = addressOf(request)
  const named = join(folder, address)
  const file = extname(address) && isFile(named) ? named : join(folder, 'index.html')
  const isCompressed = /\bbr\b/.test(String(request.headers['accept-encoding'])) && isFile(`${file}.br`)

  response.setHeader('Content-Type', TYPES.get(extname(file)) ?? 'application/octet-stream')
  response.setHeader(
    'Cache-Control',
    HAS_MARK.test(file) ? 'public, max-age=31536000, immutable' : 'no-cache',
  )
  response.setHeader('Vary', 'Accept-Encoding')
  if (isCompressed) response.setHeader('Content-Encoding', 'br')
  // A visitor may leave in the middle of it.
  pipeline(createReadStream(isCompressed ? `${file}.br` : file), response, () => {})
}

/** `folder` is asked for at each request, so that a new version can take an old one's place. */
export function serveSite(folder: () => string, port = 0): Promise<Server> {
  const server = createServer((request, response) => answer(folder(), request, response))
  return new Promise((resolve) => server.listen(port, 'localhost', () => resolve(server)))
}

if (require.main === module) {
  const [folder = 'dist', port = '4173'] = process.argv.slice(2)
  void serveSite(() => folder, Number(port)).then(() => console.log(`http://localhost:${port}`))
}

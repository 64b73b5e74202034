/** The files that can be attached: their types, how large they may be, and how they are named and shown. */
import type { Attachment, DocumentKind } from '@/core/records/attachment'
import type { NounForms } from '@/core/values/counted'

type FileType = { readonly mime: string; readonly kind: DocumentKind }

const OFFICE = 'application/vnd.openxmlformats-officedocument'

/** By the extension that a stored file carries. */
export const DOC_TYPES = {
  jpg: { mime: 'image/jpeg', kind: 'image' },
  png: { mime: 'image/png', kind: 'image' },
  webp: { mime: 'image/webp', kind: 'image' },
  heic: { mime: 'image/heic', kind: 'image' },
  pdf: { mime: 'application/pdf', kind: 'pdf' },
  xlsx: { mime: `${OFFICE}.spreadsheetml.sheet`, kind: 'sheet' },
  xls: { mime: 'application/vnd.ms-excel', kind: 'sheet' },
  csv: { mime: 'text/csv', kind: 'sheet' },
  docx: { mime: `${OFFICE}.wordprocessingml.document`, kind: 'doc' },
  doc: { mime: 'application/msword', kind: 'doc' },
  txt: { mime: 'text/plain', kind: 'doc' },
  pptx: { mime: `${OFFICE}.presentationml.presentation`, kind: 'other' },
  ppt: { mime: 'application/vnd.ms-powerpoint', kind: 'other' },
} as const satisfies Record<string, FileType>

export type DocumentExtension = keyof typeof DOC_TYPES

const EXTENSIONS = Object.keys(DOC_TYPES) as DocumentExtension[]

const MEGABYTE = 1_048_576

/** Of a photo as it is stored, after it was made smaller. */
export const IMAGE_MAX_BYTES = 3 * MEGABYTE
export const FILE_MAX_BYTES = 15 * MEGABYTE
/** What a business may store in all. */
export const DEFAULT_QUOTA_MB = 500
export const DEFAULT_QUOTA_BYTES = DEFAULT_QUOTA_MB * MEGABYTE

/** A stored photo's longest side in pixels, and its JPEG quality. */
export const IMAGE_EDGE = 2000
export const IMAGE_QUALITY = 0.75

/** The record carries its thumbnail, so it must stay short. The first of these that fits is taken. */
export const THUMB_MAX_CHARS = 8192
export const THUMB_STEPS = [
  { edge: 200, quality: 0.6 },
  { edge: 160, quality: 0.5 },
  { edge: 128, quality: 0.45 },
  { edge: 96, quality: 0.4 },
] as const

/** What a browser's file picker offers. */
export const ACCEPT = [
  ...EXTENSIONS.filter((extension) => extension !== 'heic').map((extension) => `.${extension}`),
  '.jpeg',
  'image/*',
  'application/pdf',
].join()

export const KIND_LABEL: Readonly<Record<DocumentKind, string>> = {
  image: 'صورة',
  pdf: 'PDF',
  sheet: 'جدول',
  doc: 'مستند',
  other: 'ملف',
}

export const KIND_FILTER_LABEL: Readonly<Record<DocumentKind, string>> = {
  image: 'الصور',
  pdf: 'PDF',
  sheet: 'الجداول',
  doc: 'المستندات',
  other: 'أخرى',
}

export const SOURCE_LABEL: Readonly<Record<Attachment['source'], string>> = {
  upload: 'رُفع من الجهاز',
  camera: 'صُوّر بالكاميرا',
  ruzmal: 'من محادثة رزمال',
  generated: 'أنشأه التطبيق',
}

export const ATTACHMENT_NOUN: NounForms = ['مرفق واحد', 'مرفقين', 'مرفقات', 'مرفقًا']

/** A file without a name. */
export const NAMELESS_FILE = 'مرفق'

export function capFor(kind: DocumentKind): number {
  return kind === 'image' ? IMAGE_MAX_BYTES : FILE_MAX_BYTES
}

const EXTENSION = /\.([a-z\d]{1,5})$/i

/** In lower case; empty for a name without one. */
export function extOf(name: string): string {
  return EXTENSION.exec(name.trim())?.[1]?.toLowerCase() ?? ''
}

export function withoutExtension(name: string): string {
  return name.trim().replace(EXTENSION, '').trim()
}

type Named = Pick<Attachment, 'name' | 'mime' | 'path'>

const extensionOfMime = (mime: string) => EXTENSIONS.find((extension) => DOC_TYPES[extension].mime === mime)

/** The badge that names a document's type. */
export function extLabel({ name, mime, path }: Named): string {
  return (extOf(path) || extensionOfMime(mime) || extOf(name) || 'ملف').toUpperCase()
}

/** The name under which a stored file is downloaded and handed on. */
export function fileNameFor({ name, mime, path }: Named): string {
  const extension = extOf(path) || extensionOfMime(mime)
  const base = withoutExtension(name) || NAMELESS_FILE
  return extension ? `${base}.${extension}` : name || base
}

/** A name that can stand in a path: nothing in it leads to another folder. */
export function pathSafeName(name: string): string {
  const safe = [...name.replace(/[\\/:*?"<>|]/g, '_')].slice(-80).join('')
  return /^\.*$/.test(safe) ? 'file' : safe
}

/** A size as people say it. */
export function bytesParts(count: number | undefined): { readonly figure: string; readonly unit: string } {
  const bytes = Math.max(0, count ?? 0)
  const inTenths = (unit: number) => String(Math.round((bytes / unit) * 10) / 10)
  if (bytes < 1024) return { figure: String(bytes), unit: 'بايت' }
  if (bytes < MEGABYTE) return { figure: String(Math.max(1, Math.round(bytes / 1024))), unit: 'كيلوبايت' }
  if (bytes < 1024 * MEGABYTE) return { figure: inTenths(MEGABYTE), unit: 'ميغابايت' }
  return { figure: inTenths(1024 * MEGABYTE), unit: 'غيغابايت' }
}

export function formatBytes(count: number | undefined): string {
  const { figure, unit } = bytesParts(count)
  return `${figure} ${unit}`
}

import type { BarcodeDetector as Detector } from 'barcode-detector/ponyfill'
import { isInShell } from './shell'

/**
 * Reads barcodes and QR codes in a picture: with the browser's own detector, or with one that the app brings along.
 * An Android web view's own detector needs Google's services, and fails only when it is first used.
 */
export async function decoder(): Promise<Detector> {
  const { BarcodeDetector: own } = globalThis as { BarcodeDetector?: typeof Detector }
  if (own && !isInShell && (await own.getSupportedFormats()).length) return new own()

  const [{ BarcodeDetector, prepareZXingModule }, { default: wasm }] = await Promise.all([
    import('barcode-detector/ponyfill'),
    import('zxing-wasm/reader/zxing_reader.wasm?url'),
  ])
  await prepareZXingModule({ overrides: { locateFile: () => wasm }, fireImmediately: true })
  return new BarcodeDetector()
}

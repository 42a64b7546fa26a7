import type { BarcodeDetector as Detector } from 'barcode-detector/ponyfill'

/** Reads barcodes and QR codes in a picture: by the browser's own means, else by a decoder that the app brings along. */
export async function decoder(): Promise<Detector> {
  const { BarcodeDetector: own } = globalThis as { BarcodeDetector?: typeof Detector }
  if (own && (await own.getSupportedFormats()).length) return new own()

  const [{ BarcodeDetector, prepareZXingModule }, { default: wasm }] = await Promise.all([
    import('barcode-detector/ponyfill'),
    import('zxing-wasm/reader/zxing_reader.wasm?url'),
  ])
  await prepareZXingModule({ overrides: { locateFile: () => wasm }, fireImmediately: true })
  return new BarcodeDetector()
}

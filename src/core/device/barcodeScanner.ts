import { log } from '../log'
import { platform } from './platform'

/** Scans take the camera of a phone. */
export const canScan = () => platform.name !== 'browser'

const ALL_KINDS = 17
const CANCELLED = 'OS-PLUG-BARC-0006'

/** The text of one barcode; nothing when the person thinks better of it. */
export async function scanBarcode(prompt: string): Promise<string | undefined> {
  const { CapacitorBarcodeScanner } = await import('@capacitor/barcode-scanner')
  try {
    const { ScanResult } = await CapacitorBarcodeScanner.scanBarcode({
      hint: ALL_KINDS,
      scanInstructions: prompt,
      cancelButtonAccessibilityLabel: 'Cancel',
    })
    return ScanResult || undefined
  } catch (failure) {
    if ((failure as { code?: string }).code === CANCELLED) return undefined
    log.message(`Barcode: ${(failure as Error).message}`)
    throw failure
  }
}

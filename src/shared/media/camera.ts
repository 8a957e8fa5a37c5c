import type { CameraPlugin, MediaResult } from '@capacitor/camera'
import { getUniqueId } from '@/core/ids'
import { spinner } from '@/core/spinner'
import { mediaItem, type MediaItem } from './items'

/** Why the device gave nothing, in words fit to be shown. */
export class MediaFailure extends Error {}

/** Seconds. */
const maxVideoLenght = 60

const photo = { quality: 50, targetWidth: 500, targetHeight: 500, correctOrientation: true }

const cancelled = ['OS-PLUG-CAMR-0006', 'OS-PLUG-CAMR-0017', 'OS-PLUG-CAMR-0020']
const refused: Record<string, string> = {
  'OS-PLUG-CAMR-0003': 'Please allow the use of the camera in the settings of your device.',
  'OS-PLUG-CAMR-0005': 'Please allow the use of your photos in the settings of your device.',
  'OS-PLUG-CAMR-0007': 'This device has no camera.',
}

/** What the phone's camera and photo library give; null when the person thinks better of it. */
export const imageService = {
  getCameraImage(): Promise<MediaItem | null> {
    return media((camera) => camera.takePhoto(photo), `photo_${getUniqueId()}`)
  },

  getMediaImage(): Promise<MediaItem | null> {
    return media(async (camera) => (await camera.chooseFromGallery(photo)).results[0])
  },

  getVideoImage(): Promise<MediaItem | null> {
    return media(async (camera) => {
      const video = await camera.recordVideo({
        saveToGallery: true,
        includeMetadata: true,
        isPersistent: false,
      })
      // The recorder knows no limit. A video is turned away only when it is safe among the person's own.
      if (video.saved && (video.metadata?.duration ?? 0) > maxVideoLenght + 5) {
        throw new MediaFailure(
          `Videos can be up to ${maxVideoLenght} seconds long. Yours is kept among your photos.`,
        )
      }
      return video
    }, `video_${getUniqueId()}`)
  },
}

async function media(
  take: (camera: CameraPlugin) => Promise<MediaResult | undefined>,
  name?: string,
): Promise<MediaItem | null> {
  const { Camera } = await import('@capacitor/camera')
  try {
    const taken = await take(Camera)
    return taken?.webPath
      ? await spinner.during(async () => mediaItem(await fileAt(taken.webPath!, name)))
      : null
  } catch (failure) {
    const { code = '' } = failure as { code?: string }
    if (cancelled.includes(code)) return null
    if (failure instanceof MediaFailure) throw failure
    throw new MediaFailure(refused[code] ?? 'Your device returned no picture. Please try again.')
  }
}

/** Copies a file out of the device's temporary folder, which may be emptied at any time. */
async function fileAt(path: string, name?: string): Promise<File> {
  const answer = await fetch(path)
  if (!answer.ok) throw new Error('The picture is gone.')
  const bytes = await answer.blob()
  const own = path.split('/').at(-1)!.split('?')[0]
  return new File([bytes], name ? `${name}.${own.split('.').at(-1)}` : own, { type: bytes.type })
}

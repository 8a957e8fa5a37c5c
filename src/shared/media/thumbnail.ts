/** The largest size of the same shape that fits into a box; nothing is enlarged. */
export function fitted(width: number, height: number, box: { width: number; height: number }) {
  const scale = Math.min(1, box.width / width, box.height / height)
  return { width: Math.round(width * scale), height: Math.round(height * scale) }
}

/** A small picture from two seconds into a video; none where the browser can't play it. */
export async function videoThumbnail(video: Blob): Promise<Blob | undefined> {
  const player = document.createElement('video')
  const address = URL.createObjectURL(video)
  const patience = AbortSignal.timeout(8000)
  const until = (event: string) =>
    new Promise((resolve, reject) => {
      player.addEventListener(event, resolve, { once: true })
      player.addEventListener('error', reject, { once: true })
      patience.addEventListener('abort', reject, { once: true })
    })
  try {
    Object.assign(player, { muted: true, playsInline: true, preload: 'auto', src: address })
    // Some phones load no picture before they are sent to a place in the video.
    await until('loadedmetadata')
    const seeked = until('seeked')
    player.currentTime = Math.min(2, player.duration)
    await seeked
    const size = fitted(player.videoWidth, player.videoHeight, { width: 200, height: 300 })
    const canvas = Object.assign(document.createElement('canvas'), size)
    canvas.getContext('2d')!.drawImage(player, 0, 0, size.width, size.height)
    return await new Promise((resolve) =>
      canvas.toBlob((picture) => resolve(picture ?? undefined), 'image/jpeg', 0.5),
    )
  } catch {
    return undefined
  } finally {
    player.removeAttribute('src')
    URL.revokeObjectURL(address)
  }
}

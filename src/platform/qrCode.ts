/** A text as a code to draw: square, without a margin. Rejects when the text is too long for one. */
export async function qrCodePicture(text: string, size = 600): Promise<HTMLCanvasElement> {
  const { toCanvas } = await import('qrcode')
  const canvas = document.createElement('canvas')
  await toCanvas(canvas, text, { width: size, margin: 0, errorCorrectionLevel: 'M' })
  return canvas
}

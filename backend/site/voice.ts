const RATE = 8000
/** Two short tones for each clip, so that the ear tells them apart. */
const notes = [523, 587, 659, 698, 784, 880, 988]

/** Returns a generated sound as a WAV file, in place of a recorded voice. Clips are numbered from 1 to 13. */
export function voiceClip(clip: number): Uint8Array<ArrayBuffer> | undefined {
  if (!(clip >= 1 && clip <= 13)) return undefined
  const samples = Math.round(RATE * 0.5)
  const wav = new DataView(new ArrayBuffer(44 + samples))
  const text = (at: number, value: string) =>
    [...value].forEach((char, i) => wav.setUint8(at + i, char.charCodeAt(0)))
  text(0, 'RIFF')
  wav.setUint32(4, 36 + samples, true)
  text(8, 'WAVEfmt ')
  wav.setUint32(16, 16, true)
  wav.setUint16(20, 1, true)
  wav.setUint16(22, 1, true)
  wav.setUint32(24, RATE, true)
  wav.setUint32(28, RATE, true)
  wav.setUint16(32, 1, true)
  wav.setUint16(34, 8, true)
  text(36, 'data')
  wav.setUint32(40, samples, true)
  for (let i = 0; i < samples; i++) {
    const half = i < samples / 2 ? 0 : 1
    const note = notes[(half ? Math.floor((clip - 1) / notes.length) + 2 : clip - 1) % notes.length]!
    const fade = 1 - (i % (samples / 2)) / (samples / 2)
    wav.setUint8(44 + i, 128 + Math.round(Math.sin((2 * Math.PI * note * i) / RATE) * 70 * fade))
  }
  return new Uint8Array(wav.buffer)
}

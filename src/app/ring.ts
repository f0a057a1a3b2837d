/** Plays the sound of a new order: two short tones. */
export function ring(): void {
  const audio = new AudioContext()
  const tones = [880, 1175]
  tones.forEach((pitch, i) => {
    const tone = new OscillatorNode(audio, { frequency: pitch })
    tone.connect(audio.destination)
    tone.start(audio.currentTime + i * 0.2)
    tone.stop(audio.currentTime + i * 0.2 + 0.15)
    if (i === tones.length - 1) tone.onended = () => audio.close()
  })
}

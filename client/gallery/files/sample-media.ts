const RATE = 8000;

/** Makes a sound of three seconds and returns its object URL. */
export function sampleSound(): string {
  const samples = Int16Array.from(
    { length: 3 * RATE },
    (_, index) => 8000 * Math.sin((index / RATE) * (1200 + index / 20)),
  );
  const header = new DataView(new ArrayBuffer(44));
  const write = (at: number, text: string) =>
    [...text].forEach((letter, index) => header.setUint8(at + index, letter.charCodeAt(0)));
  write(0, 'RIFF');
  header.setUint32(4, 36 + samples.byteLength, true);
  write(8, 'WAVEfmt ');
  header.setUint32(16, 16, true);
  [1, 1].forEach((value, index) => header.setUint16(20 + 2 * index, value, true));
  [RATE, 2 * RATE].forEach((value, index) => header.setUint32(24 + 4 * index, value, true));
  [2, 16].forEach((value, index) => header.setUint16(32 + 2 * index, value, true));
  write(36, 'data');
  header.setUint32(40, samples.byteLength, true);
  return URL.createObjectURL(new Blob([header, samples], { type: 'audio/wav' }));
}

export function samplePicture(width: number, height: number): string {
  return draw(width, height, 0.4).toDataURL();
}

/** Records an animated drawing for two seconds and returns the object URL of the video. */
export async function sampleFilm(): Promise<string> {
  const canvas = draw(400, 225, 0);
  const recorder = new MediaRecorder(canvas.captureStream(25));
  const pieces: Blob[] = [];
  recorder.ondataavailable = ({ data }) => pieces.push(data);
  const ended = new Promise((resolve) => (recorder.onstop = resolve));
  recorder.start();
  for (let frame = 0; frame < 50; frame++) {
    draw(400, 225, frame / 50, canvas);
    await new Promise((resolve) => setTimeout(resolve, 40));
  }
  recorder.stop();
  await ended;
  return URL.createObjectURL(new Blob(pieces, { type: 'video/webm' }));
}

function draw(width: number, height: number, time: number, canvas = document.createElement('canvas')) {
  if (canvas.width !== width) {
    [canvas.width, canvas.height] = [width, height];
  }
  const context = canvas.getContext('2d');
  if (context) {
    const sky = context.createLinearGradient(0, 0, 0, height);
    sky.addColorStop(0, '#4f8fc0');
    sky.addColorStop(1, '#f6d7a8');
    context.fillStyle = sky;
    context.fillRect(0, 0, width, height);
    context.fillStyle = '#fff4d6';
    context.beginPath();
    context.arc(width * time, height * 0.4, height / 8, 0, 7);
    context.fill();
    context.fillStyle = '#3c5a44';
    context.fillRect(0, height * 0.75, width, height);
  }
  return canvas;
}

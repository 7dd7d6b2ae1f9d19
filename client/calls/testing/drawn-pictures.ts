/**
 * Paints two moving scenes, a person at a desk and a window with a bar chart. Each call draws one
 * whole frame from the text and the time alone, so the caller makes the movement by calling again
 * with later seconds. The text chooses the colours, which therefore stay the same from frame to
 * frame.
 */
const SKINS = ['#f1d3bd', '#c98f67', '#8a5a3c', '#e6b894', '#5f3d2a'];
const ROOMS = ['#8fb8c9', '#c9b48f', '#9dbd9a', '#b9a3c9', '#c99a8f', '#a7aebb'];
const CLOTHES = ['#2f5566', '#6b3f4f', '#3c5a3a', '#40407a', '#7a5a30'];

/** Picks a colour, always the same one for one text. */
function pick(colors: readonly string[], text: string): string {
  // Keeps the sum an unsigned 32-bit number, so the index below can't be negative. For "a" it is 7
  // * 31 + 97 = 314, which takes the last of five colours.
  const sum = [...text].reduce((total, letter) => (total * 31 + letter.charCodeAt(0)) >>> 0, 7);
  return colors[sum % colors.length] ?? '';
}

/** Draws somebody at a desk, who moves a little. */
export function drawPerson(canvas: HTMLCanvasElement, who: string, seconds: number): void {
  const context = prepare(canvas, 640, 360);
  // Swings up to 6 pixels to either side. The length of the text shifts the start, so people with
  // names of different lengths don't move in step.
  const sway = 6 * Math.sin(seconds + who.length);
  const disc = (color: string, x: number, y: number, width: number, height: number) => {
    context.fillStyle = color;
    context.beginPath();
    context.ellipse(x, y, width, height, 0, 0, 2 * Math.PI);
    context.fill();
  };
  context.fillStyle = pick(ROOMS, who);
  context.fillRect(0, 0, 640, 360);
  context.fillStyle = 'rgb(255 255 255 / 30%)';
  context.fillRect(40, 30, 120, 150);
  context.fillRect(500, 60, 90, 8);
  // Later shapes cover earlier ones: body, hair, then the smaller face, which leaves a rim of
  // hair. The body moves half as far as the head.
  disc(pick(CLOTHES, who), 320 + sway / 2, 380, 150, 120);
  disc(pick(CLOTHES, `${who} hair`), 320 + sway, 160, 68, 78);
  disc(pick(SKINS, who), 320 + sway, 186, 58, 72);
}

/** Draws a window with a chart that moves. */
export function drawScreen(canvas: HTMLCanvasElement, who: string, seconds: number): void {
  const context = prepare(canvas, 1280, 800);
  context.fillStyle = '#fff';
  context.fillRect(0, 0, 1280, 800);
  context.fillStyle = '#e7e6e3';
  context.fillRect(0, 0, 1280, 48);
  context.fillStyle = '#2b2b28';
  context.font = '600 40px sans-serif';
  context.fillText('Autumn release', 80, 130);
  context.fillStyle = pick(CLOTHES, who);
  for (let bar = 0; bar < 9; bar++) {
    // The bars grow from about 120 to 480 pixels and stand on the line at 740. As y counts
    // downwards, each one starts at 740 minus its height.
    const height = 120 + 45 * bar + 12 * Math.sin(seconds + bar);
    context.fillRect(80 + 126 * bar, 740 - height, 90, height);
  }
}

function prepare(canvas: HTMLCanvasElement, width: number, height: number): CanvasRenderingContext2D {
  // Setting a size wipes a canvas, so it happens only when the width differs.
  if (canvas.width !== width) {
    canvas.width = width;
    canvas.height = height;
  }
  const context = canvas.getContext('2d');
  if (!context) {
    throw new Error('The browser draws no canvases');
  }
  return context;
}

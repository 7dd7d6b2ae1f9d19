import { THUMBNAIL } from '@common/files/picture-size';
import type { ChatFile } from '@common/protocol/chat-records';

/** What the service finds out about a file by looking into it. */
export interface Look {
  readonly fields: Partial<ChatFile>;
  readonly thumbnail?: Uint8Array;
}

const TIME_LIMIT_S = 20;

/** The most pixels of a picture that lies in memory as a whole, with at least four bytes for each. */
export const MOST_PIXELS = 50_000_000;

/** As wide as most formats can be. Even of a flat picture, hundreds of rows of such a width lie in memory. */
const MOST_WIDTH = 65_535;

/** The formats that the library may read: those that browsers show. Others, such as SVG, can refer to further files. */
const READERS = ['Jpeg', 'Png', 'Webp', 'Nsgif'].map((format) => `VipsForeignLoad${format}`);

/** Loads the library when the first picture comes, because loading it would slow down every start. */
async function loadSharp() {
  const { default: sharp } = await import('sharp');
  sharp.block({ operation: ['VipsForeignLoad'] });
  sharp.unblock({ operation: READERS });
  return sharp;
}
let library: ReturnType<typeof loadSharp> | undefined;

/** Makes an upright thumbnail. It leaves out what cameras add to a picture, such as the place. */
export async function smallPicture(source: string | Uint8Array): Promise<Look> {
  library ??= loadSharp();
  const sharp = await library;
  const picture = await sharp(source, { failOn: 'none' }).metadata();
  const { autoOrient, width, height, format } = picture;
  const isReadInStrips = (format === 'jpeg' || format === 'png') && !picture.isProgressive;
  if (width > MOST_WIDTH || (width * height > MOST_PIXELS && !isReadInStrips)) {
    throw new Error('The picture would take too much memory.');
  }
  // Shows as much of a damaged picture as can be read, as browsers do. Of a PNG the library would repeat the beginning.
  const { data, info } = await sharp(source, { failOn: format === 'png' ? 'truncated' : 'none' })
    .timeout({ seconds: TIME_LIMIT_S })
    .autoOrient()
    .resize(THUMBNAIL, THUMBNAIL, { fit: 'inside', withoutEnlargement: true })
    .webp({ quality: 80 })
    .toBuffer({ resolveWithObject: true });
  return {
    thumbnail: data,
    fields: {
      width: autoOrient.width,
      height: autoOrient.height,
      hasThumbnail: true,
      thumbnailWidth: info.width,
      thumbnailHeight: info.height,
    },
  };
}

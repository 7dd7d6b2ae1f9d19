/*
 * Draws file types as coloured pages, and folders, a document and pictures as plain shapes.
 * fileType lists page, fold and glyph in that order, so that the glyph ends up over the page.
 * Glyphs are drawn directly in the page's coordinates, which run from 3 to 21 across and fill the
 * height from 0 to 24. The folder and the document keep a margin instead, and their arrows and
 * badges are shared by several entries.
 */
import { Drawings, Layer, duotone } from '../drawing';
import { badged, bar, plusSign, softPolygon } from '../parts';
import { Shape, area, box, disc, line } from '../shape';

const page = area('M6 0H15L21 6V21A3 3 0 0 1 18 24H6A3 3 0 0 1 3 21V3A3 3 0 0 1 6 0z');
/**
 * Its slanted edge from (15, 0) to (21, 6) is the same as the page's cut corner, so a change to
 * one needs the same change in the other.
 */
const fold = area('M15 0L21 6H17A2 2 0 0 1 15 4z');

/** A coloured page with its corner folded and a glyph that tells the kind. */
const fileType = (
  tint: string,
  ink: string,
  glyph: Shape,
  { foldInk = ink, foldOpacity = 0.4 } = {},
): readonly Layer[] => [
  { shape: page, fill: tint },
  { shape: fold, fill: foldInk, opacity: foldOpacity },
  { shape: glyph, fill: ink },
];

/**
 * Four bars, each 2 wide with gaps of 1, stand on y = 19. Together they run from 6.5 to 17.5,
 * which is centred on 12.
 */
const chart = box(6.5, 14.5, 8.5, 19, 0.5).plus(
  box(9.5, 11, 11.5, 19, 0.5),
  box(12.5, 13, 14.5, 19, 0.5),
  box(15.5, 9, 17.5, 19, 0.5),
);
/**
 * The upper right quarter is cut out and drawn again 1.25 further right and up, with the same
 * radius: 12.75 + 4.75 = 17.5 and 13.25 - 4.75 = 8.5. The cutting area reaches past the disc so
 * that no rim remains.
 */
const pie = disc(11.5, 14.5, 4.75)
  .minus(area('M11.5 14.5V8H19V14.5z'))
  .plus(area('M12.75 13.25V8.5A4.75 4.75 0 0 1 17.5 13.25z'));
const text = line('M6.75 10.25H12.25M9.5 10.25V18', 1.6).plus(
  line('M14.5 12H17.25M14.5 15H17.25M14.5 18H17.25', 1.4),
);
/**
 * Squares of 2 by 2 alternate between two columns and touch at their corners. Index 0 covers x
 * 7..9 and y 3..5, index 1 covers x 9..11 and y 5..7, and the last one ends at y = 19.
 */
const zipper = Array.from({ length: 8 }, (_, index) =>
  box(index % 2 ? 9 : 7, 3 + 2 * index, index % 2 ? 11 : 9, 5 + 2 * index),
).reduce((all, next) => all.plus(next));
const pdf = line(
  'M11 9.2C9.9 7.9 10.9 6.9 11.7 7.3C12.9 7.9 11.7 12.1 9.6 15.4C8.4 17.3 7 18.4 6.5 17.7C5.9 16.8 8.1 15.2 11.4 14.5C14.6 13.8 17.5 14.1 17.4 15.4C17.3 16.6 14.6 16.2 12.9 13.8C11.9 12.4 11.6 10.7 11 9.2z',
  1.2,
);
const gif = line(
  'M10.2 12.1A2.1 2.1 0 0 0 8.3 10.9C6.9 10.9 6.2 12.2 6.2 13.5S6.9 16.1 8.3 16.1A2 2 0 0 0 10.2 14.2V13.9H8.9',
  1.5,
).plus(line('M12.5 10.9V16.1M14.9 16.1V10.9H17.5M14.9 13.6H17', 1.5));
const picture = disc(8.75, 10.75, 1.75).plus(
  softPolygon(0.6, [5.4, 19], [10, 13.2], [12.4, 16], [14.6, 12.4], [18.8, 19]),
);

export const folder = area(
  'M4.75 4H8.7A2.75 2.75 0 0 1 10.4 4.6L12.2 6H19.25A2.75 2.75 0 0 1 22 8.75V17.25A2.75 2.75 0 0 1 19.25 20H4.75A2.75 2.75 0 0 1 2 17.25V6.75A2.75 2.75 0 0 1 4.75 4z',
);
/**
 * One position for the outline and the filled folder keeps the badge still when an icon switches
 * between them.
 */
const folderAdd = (shape: Shape) => badged(shape, 17.5, 17, 5, plusSign(17.5, 17, 6));
const document = area('M7 2H14L20 8V19A3 3 0 0 1 17 22H7A3 3 0 0 1 4 19V5A3 3 0 0 1 7 2z');
/**
 * The folder takes this arrow as it is; the document moves it 1.5 down, to y = 14.5.
 */
const into = line('M8 13H15.75M13 10.25L15.75 13L13 15.75');

const photo = box(3, 3, 21, 21, 4);
/**
 * The sides and the foot stop 1.5 inside the photo, as 4.5 - 3 = 21 - 19.5 = 1.5, so cutting the
 * peaks out leaves a solid border.
 */
const peaks = softPolygon(
  0.5,
  [4.5, 19.5],
  [4.5, 17.4],
  [9.25, 12.2],
  [12.5, 15.4],
  [15.5, 12.4],
  [19.5, 16.4],
  [19.5, 19.5],
);

/** File types, folders and pictures. */
export const files: Drawings = {
  FileTypes_Excel: fileType('#D3EBE6', '#004D39', chart, { foldOpacity: 0.7 }),
  FileTypes_Powerpoint: fileType('#FCD7BC', '#D94802', pie),
  FileTypes_Text: fileType('#D4EFFF', '#0051D5', text),
  FileTypes_Zip: fileType('#D9D9D5', '#6B6861', zipper),
  FileTypes_PDF: fileType('#F7C4BA', '#E2331F', pdf, { foldInk: '#F54D3D' }),
  FileTypes_Gif: fileType('#FAD4DF', '#DD3265', gif),
  FileTypes_Image: fileType('#B3F295', '#1C5800', picture),
  FileTypes_Generic: fileType('#EEDAF7', '#8944AB', line('M7.5 11H16.5M7.5 14.5H13.5M7.5 18H16.5')),
  FileTypes_Error: fileType('#D9D9D5', '#6B6861', bar(12, 10, 12, 14.5, 2).plus(disc(12, 18, 1.25))),
  Folder_Outline: folder.hollow(),
  Folder_Duotone: duotone(folder, folder.hollow()),
  FolderAdd_Outline: folderAdd(folder.hollow()),
  FolderAdd_Fill: folderAdd(folder),
  FolderMove_Outline: folder.hollow().plus(into),
  FileMove_Outline: document
    .hollow()
    .plus(line('M14 2.75V6.25A1.75 1.75 0 0 0 15.75 8H19.25'), into.move(0, 1.5)),
  Image_Fill: photo.minus(disc(8.25, 8.25, 1.75), peaks),
  Image_Outline: photo
    .hollow()
    .plus(disc(8.25, 8.25, 1.5), line('M3.75 17.25L8.5 12.5L12.5 16.5L15.5 13.5L20.25 18.25')),
};

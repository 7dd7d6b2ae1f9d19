import { BackgroundFilterKey } from './background-filter-key';

export interface CannedCallBackground {
  readonly id: string;
  readonly filterKey: BackgroundFilterKey;
  readonly label: string;
  readonly fileName: string;
  readonly thumbnailFileName: string;
}

/** The pictures that come with the client, drawn by `tools/backgrounds/`. */
export const cannedCallBackgrounds: readonly CannedCallBackground[] = [
  ['book-cafe', 'Book Cafe'],
  ['bookshelf', 'Bookshelf'],
  ['cabin-living-room', 'Cabin Living Room'],
  ['cabin-living-room-2', 'Cabin Living Room 2'],
  ['cabin-reading-bench', 'Cabin Reading Bench'],
  ['houseplants', 'Houseplants'],
  ['kitchen-cabin', 'Kitchen Cabin'],
  ['library-nook', 'Library Nook'],
  ['living-room-plants', 'Living Room Plants'],
  ['open-living-room', 'Open Living Room'],
  ['sunny-cafe', 'Sunny Cafe'],
].map(([id = '', label = '']) => ({
  id,
  filterKey: `image-canned-${id}`,
  label,
  fileName: `${id}.jpg`,
  thumbnailFileName: `${id}-thumbnail.jpg`,
}));

const address = (id: string, assetBase: string, file: 'fileName' | 'thumbnailFileName') => {
  const background = cannedCallBackgrounds.find((one) => one.id === id);
  if (!background) {
    throw new Error(`Unknown canned background: ${id}`);
  }
  return `${assetBase}/images/call-backgrounds/${background[file]}`;
};

export const cannedBackgroundUrl = (id: string, assetBase: string) => address(id, assetBase, 'fileName');
export const cannedBackgroundThumbnailUrl = (id: string, assetBase: string) =>
  address(id, assetBase, 'thumbnailFileName');

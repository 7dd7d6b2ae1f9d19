// Run by itself: writes how many seconds the sound or film plays that is named.
import { parseFile } from 'music-metadata';

const { format } = await parseFile(process.argv[2], { duration: true, skipCovers: true });
// Of a film without sound, only its tracks name the length.
const seconds = format.duration ?? Math.max(0, ...format.trackInfo.map(({ duration = 0 }) => duration));
process.stdout.write(String(Math.round(seconds * 100) / 100));

// Run by itself: writes how many seconds the sound or film plays that is named.
import { parseFile } from 'music-metadata';

const { format } = await parseFile(process.argv[2], { duration: true, skipCovers: true });
process.stdout.write(String(Math.round((format.duration ?? 0) * 100) / 100));

import { resolve } from 'node:path';

import { MissingFile } from './core/data-folder';

const ANOTHER_FOLDER = 'or choose another folder with HALVIO_DATA=.data-2 npm start.';
const ANOTHER_PLACE =
  'or give this one a port and a folder of its own with PORT=7401 HALVIO_DATA=.data-2 npm start.';

/** The advice by the code of the system's error, or by that of SQLite without the part that says where it happened. */
const CAUSES: Readonly<Record<string | number, (folder: string) => string>> = {
  ...each([5], (folder) => `Another Halvio uses the folder ${folder}: stop that one, ${ANOTHER_PLACE}`),
  ...each(
    [8, 14, 'EACCES', 'EPERM', 'EROFS'],
    (folder) => `Halvio may not write to the folder ${folder}: change its rights, ${ANOTHER_FOLDER}`,
  ),
  ...each(
    [11, 26],
    (folder) =>
      `The data in ${folder} is damaged: put a backup of the folder in its place, ${ANOTHER_FOLDER}`,
  ),
  ...each(
    [13, 'ENOSPC'],
    (folder) => `The disk with the folder ${folder} is full: make room there, ${ANOTHER_FOLDER}`,
  ),
  ...each(['EEXIST', 'ENOTDIR'], (folder) => `${folder} is no folder: move that file, ${ANOTHER_FOLDER}`),
};

/** What is wrong and what helps, if the service can't start for a reason that lies in the machine. */
export function adviceFor(error: unknown, port: number, data: string): string | undefined {
  if (error instanceof MissingFile) {
    return `The file ${error.file} is missing in ${resolve(data)}: put it back from a backup of the folder, ${ANOTHER_FOLDER}`;
  }
  const { code = '', errcode } = error as { code?: string; errcode?: number };
  return code === 'EADDRINUSE'
    ? `Port ${port} is taken: stop what runs there, ${ANOTHER_PLACE}`
    : CAUSES[errcode === undefined ? code : errcode & 0xff]?.(resolve(data));
}

function each<Value>(codes: readonly (string | number)[], value: Value): Record<string | number, Value> {
  return Object.fromEntries(codes.map((code) => [code, value]));
}

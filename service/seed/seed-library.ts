/*
 * Creates a small tree of folders with files for one org, from a nested constant. A recursive
 * function saves a folder and then its files and subfolders, passing its new id down as their
 * parent. Everything is recorded as created by one owner, who is looked up by address, so that
 * user has to exist first.
 */
import { randomUUID } from 'node:crypto';

import { nextTime } from '../chat/clock';
import { ServiceContext } from '../core/context';
import { addContent, saveChunk } from '../files/contents';
import { saveFolder, saveLibraryFile } from '../library/library';
import { demoFile } from './chat/demo-files';
import { userIn } from './seed-extras';

interface SeedFolder {
  readonly name: string;
  readonly files?: readonly string[];
  readonly folders?: readonly SeedFolder[];
  /** Whether only the org's owners may see it. */
  readonly isPrivate?: boolean;
}

const FOLDERS: readonly SeedFolder[] = [
  {
    name: 'Guides',
    files: ['house-guide.pdf'],
    folders: [
      { name: 'Pictures', folders: [{ name: 'Outdoors', files: ['river-at-six.jpg', 'the-way-up.jpg'] }] },
    ],
  },
  { name: 'Prices', files: ['price-list-draft-3.csv'], isPrivate: true },
];

/** A small library: three levels of folders, one of them closed to most people. */
export function seedLibrary(context: ServiceContext, orgId: string): void {
  const { db } = context;
  const ownerId = userIn(context, orgId, 'email', 'ann@northwind.example');
  // A function rather than a value, so that each folder and file gets a time of its own; within
  // one record, created and modified are the same.
  const history = () => {
    const now = nextTime();
    return { createdBy: ownerId, createdAt: now, modifiedBy: ownerId, modifiedAt: now };
  };
  const addFile = (name: string, folderId: string) => {
    const { content, facts } = demoFile(name);
    const contentId = randomUUID();
    // The content and its data are stored before the library file that points to them. The whole
    // file goes into a single chunk, number 0.
    addContent(db, contentId);
    saveChunk(db, contentId, 0, content);
    saveLibraryFile(db, {
      id: randomUUID(),
      orgId,
      folderId,
      contentId,
      facts: { ...facts, version: 1 },
      ...history(),
    });
  };
  const add = ({ name, files = [], folders = [], isPrivate }: SeedFolder, parentId: string | null) => {
    const id = randomUUID();
    const nobody = { spaceIds: [], channelIds: [], userGroupIds: [] };
    // A private folder names the owner as its sole audience; others get null. The flag isn't
    // handed down to subfolders, which are saved with their own setting.
    const access = isPrivate ? { audienceType: 'Specific' as const, ...nobody, userIds: [ownerId] } : null;
    saveFolder(db, { id, orgId, parentId, name, access, ...history() });
    files.forEach((file) => addFile(file, id));
    folders.forEach((folder) => add(folder, id));
  };
  // A null parent puts these folders at the top level.
  FOLDERS.forEach((folder) => add(folder, null));
}

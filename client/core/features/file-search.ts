import { FeatureEntry } from './features';

/** Opens a search among all files of the org, for lists that show only some of them. */
export interface FileSearch extends FeatureEntry {
  readonly run: (text: string) => void;
}

declare module './features' {
  interface Feature {
    /** The first one is used. */
    readonly fileSearches?: readonly FileSearch[];
  }
}

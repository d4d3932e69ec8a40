import type { CatalogBlockProps } from "../catalogBlock";
import type { FeedBaseRow } from "./metaFeed";

/** What the block of each network gets. */
export interface FeedSectionProps extends CatalogBlockProps {
  /** By which the page scrolls to it. */
  id: string;
  isFeedOpen: boolean;
  onToggle: () => void;
  /** Undefined until they are worked out. */
  rows: readonly FeedBaseRow[] | undefined;
}

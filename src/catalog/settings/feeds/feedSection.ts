import type { FeedBaseRow } from "../../feeds/feedRows";
import type { CatalogBlockProps } from "../catalogBlock";

/** What the block of each network gets. */
export interface FeedSectionProps extends CatalogBlockProps {
  /** By which the page scrolls to it. */
  id: string;
  isFeedOpen: boolean;
  onToggle: () => void;
  /** Undefined until they are worked out. */
  rows: readonly FeedBaseRow[] | undefined;
}

import type { FeedBaseRow } from "../../feeds/feedRows";
import type { CatalogBlockProps } from "../catalogBlock";

/** The properties of each network's block. */
export interface FeedSectionProps extends CatalogBlockProps {
  /** The element's id, to which the page scrolls. */
  id: string;
  isFeedOpen: boolean;
  onToggle: () => void;
  /** The products for the feed. Undefined until they are calculated. */
  rows: readonly FeedBaseRow[] | undefined;
}

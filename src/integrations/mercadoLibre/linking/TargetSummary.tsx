import { ListingThumbnail } from "./ListingThumbnail";
import type { ListingLinkTarget } from "./linkTargets";

/**
 * Shows a variation of the marketplace. Long titles are never cut, because what distinguishes them stands at their end.
 */
export function TargetSummary({ target, note }: { target: ListingLinkTarget; note?: string | false }) {
  return (
    <>
      <ListingThumbnail src={target.thumbnail} className="size-11" />
      <span className="min-w-0 flex-1">
        <span className="wrap-anywhere block font-medium">{target.label}</span>
        <span className="wrap-anywhere block text-muted text-small">{target.detail}</span>
        {note && <span className="block text-small text-warn">{note}</span>}
      </span>
    </>
  );
}

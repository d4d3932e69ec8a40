import "./offerBadge.css";

interface OfferBadgeProps {
  /** The classes for its position. By default it lies in the corner of a photo. */
  className?: string;
  children: string;
}

export function PublicOfferBadge({
  className = "pointer-events-none absolute top-2 left-2 max-w-[calc(100%-16px)] truncate text-caption",
  children,
}: OfferBadgeProps) {
  return <span className={`quorvi-public-offer-badge ${className}`}>{children}</span>;
}

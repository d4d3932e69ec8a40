import "./offerBadge.css";

/** In the corner of a product's photo. */
export function PublicOfferBadge({ children }: { children: string }) {
  return (
    <span className="quorvi-public-offer-badge pointer-events-none absolute top-2 left-2 max-w-[calc(100%-16px)] truncate text-caption">
      {children}
    </span>
  );
}

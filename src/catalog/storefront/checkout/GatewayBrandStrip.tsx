/**
 * Draws a fixed row of payment brands, with one shared style for the frame of each mark.
 */
const MARK =
  "grid h-6 place-items-center rounded-control border border-line bg-[#ffffff] px-1.5 font-bold text-caption";

/** Shows what every gateway accepts. The brands keep their own colours in dark mode. */
export function GatewayBrandStrip() {
  // The strip stands inside a button, where HTML allows no block elements such as div, hence the
  // spans. As an image it is announced by its label alone, so a brand added below must be named
  // there too.
  return (
    <span
      role="img"
      aria-label="Puedes pagar con PSE, Visa, Mastercard o American Express"
      className="mt-2 flex flex-wrap gap-1.5"
    >
      <span className={`${MARK} text-[#1d4ed8]`}>PSE</span>
      <span className={`${MARK} text-[#1e3a8a] italic`}>VISA</span>
      <span className={MARK}>
        <svg width={26} height={16} viewBox="0 0 26 16" role="img" aria-label="Mastercard">
          <circle cx={9} cy={8} r={7.5} fill="#dc2626" />
          <circle cx={17} cy={8} r={7.5} fill="#f59e0b" fillOpacity={0.85} />
        </svg>
      </span>
      <span className={`${MARK} text-[#0369a1] text-[8px] leading-[9px]`}>
        <span>AMERICAN</span>
        <span>EXPRESS</span>
      </span>
    </span>
  );
}

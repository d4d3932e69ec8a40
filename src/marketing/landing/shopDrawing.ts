/**
 * Composes an SVG drawing as a string when the module loads. The awning and the shelves are
 * calculated from positions and colours, and then placed among shapes with fixed coordinates.
 * Their place in the markup matters, because later shapes cover earlier ones.
 */
const STRIPE_WIDTH = 32;

const awning = Array.from({ length: 8 }, (_, position) => {
  const colour = position % 2 ? "#e6fffb" : "#14b8a6";
  // The eight stripes run from 52 to 308, which is 14 beyond the wall on both sides.
  const left = 52 + position * STRIPE_WIDTH;
  // The arc's radius of 16 is half of `STRIPE_WIDTH`, which makes the lower edge a half circle.
  return `<path fill="${colour}" d="M${left} 74h${STRIPE_WIDTH}v34a16 16 0 0 1-${STRIPE_WIDTH} 0z"/>`;
}).join("");

/** The products on two shelves behind the shop window. */
const SHELVES = [
  { bottom: 166, colours: ["#b45309", "#1d4ed8", "#0f766e", "#b91c1c", "#7c4a1e", "#0369a1"] },
  { bottom: 200, colours: ["#a16207", "#be123c", "#b45309", "#0f766e", "#1d4ed8", "#c2410c"] },
];
const shelves = SHELVES.map(({ bottom, colours }) => {
  const products = colours.map((colour, position) => {
    // Gives uneven heights without chance: 12, 17, 13, 18, 14 and 19.
    const height = 12 + ((position * 5) % 9);
    // y grows downwards, so subtracting the height stands the product on the shelf.
    return `<rect x="${90 + position * 18}" y="${bottom - height}" width="11" height="${height}" rx="2" fill="${colour}"/>`;
  });
  // Half of the stroke's width is added, so that the board's upper edge touches the products.
  return `${products.join("")}<path stroke="#a16207" stroke-width="3" d="M82 ${bottom + 1.5}h116"/>`;
}).join("");

/** A drawing of a corner shop with its lights on. */
export const shopDrawing = `
<svg class="offline__shop" viewBox="0 26 360 214">
  <rect x="66" y="80" width="228" height="156" fill="#1b2531"/>
  <rect x="118" y="34" width="124" height="32" rx="7" fill="#0f766e"/>
  <text x="180" y="56" text-anchor="middle" fill="#fff" font-size="16" font-weight="700">La Esquina</text>
  <rect x="82" y="134" width="116" height="76" rx="4" fill="#fde9b8"/>
  ${shelves}
  <rect x="216" y="134" width="58" height="102" rx="4" fill="#0f766e"/>
  <rect x="225" y="144" width="40" height="54" rx="3" fill="#fde9b8"/>
  <circle cx="264" cy="210" r="3" fill="#fde9b8"/>
  ${awning}
  <path stroke="#2c4a4a" stroke-width="2" d="M16 236h328"/>
  <g fill="#ef4444"><circle cx="92" cy="217" r="6"/><circle cx="105" cy="217" r="6"/><circle cx="118" cy="217" r="6"/></g>
  <g fill="#f59e0b"><circle cx="142" cy="217" r="6"/><circle cx="155" cy="217" r="6"/><circle cx="168" cy="217" r="6"/></g>
  <path fill="#7c4a1e" d="M82 219h46v17H82zM132 219h46v17h-46z"/>
</svg>`;

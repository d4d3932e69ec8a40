import { Globe, MessageCircle } from "lucide-react";
import type { ReactNode } from "react";

/**
 * The networks' signs, drawn in the style of the other icons. The first one whose name occurs in the store's text is
 * used.
 */
const GLYPHS: [network: string, glyph: ReactNode][] = [
  [
    "instagram",
    <>
      <rect x="3" y="3" width="18" height="18" rx="5" />
      <circle cx="12" cy="12" r="4" />
      <path d="M17 7h.01" />
    </>,
  ],
  ["facebook", <path key="letter" d="M17 3h-2.5A4.5 4.5 0 0 0 10 7.5V10H7v4h3v7h4v-7h3l.8-4H14V8a1 1 0 0 1 1-1h2z" />],
  [
    "youtube",
    <>
      <rect x="2" y="5" width="20" height="14" rx="4" />
      <path d="m10 9 5 3-5 3z" />
    </>,
  ],
  ["tiktok", <path key="note" d="M13 3v12.5a3.5 3.5 0 1 1-3.5-3.5M13 3c.3 2.8 2.2 4.7 5 5" />],
];

const STROKE = { size: 18, strokeWidth: 2, "aria-hidden": true } as const;

/**
 * Shows the icon of a network. Stores write the names in different ways, such as "Instagram" or "instagram.com/luz".
 */
export function SocialNetworkIcon({ network }: { network: string }) {
  const name = network.toLowerCase();
  const [, glyph] = GLYPHS.find(([known]) => name.includes(known)) ?? [];
  if (!glyph) return name.includes("whatsapp") ? <MessageCircle {...STROKE} /> : <Globe {...STROKE} />;
  return (
    <svg
      aria-hidden="true"
      width={STROKE.size}
      height={STROKE.size}
      viewBox="0 0 24 24"
      fill="none"
      stroke="currentColor"
      strokeWidth={STROKE.strokeWidth}
      strokeLinecap="round"
      strokeLinejoin="round"
    >
      {glyph}
    </svg>
  );
}

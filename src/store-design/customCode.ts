import { cutText, toText } from "../core/rules/text";
import { wholeOf } from "./settingReaders";

/*
 * A section that the owner has programmed. Its code runs in a frame without any rights and never becomes part of the
 * page, where it could read what a buyer types.
 */

export const LONGEST_CODE = 24_000;

export function sanitizePremiumCustomCode(stored: unknown = ""): string {
  return cutText(toText(stored).replaceAll("\0", ""), LONGEST_CODE);
}

const readHeight = wholeOf(240, 900, 420);

/** Returns the height in pixels, within its limits. */
export function clampPremiumCustomCodeHeight(stored: unknown = 0): number {
  return readHeight(stored || 0);
}

/** Allows the code to run and to draw with its own contents, but not to load or send anything. */
const premiumCustomCodePolicy = [
  "default-src 'none'",
  "img-src data: blob:",
  "style-src 'unsafe-inline'",
  "script-src 'unsafe-inline'",
  "font-src data:",
  "connect-src 'none'",
  "media-src 'none'",
  "object-src 'none'",
  "frame-src 'none'",
  "form-action 'none'",
  "base-uri 'none'",
].join("; ");

const STYLES = `
:root { color-scheme: light; font-family: Inter, ui-sans-serif, system-ui, -apple-system, BlinkMacSystemFont, "Segoe UI", sans-serif; }
* { box-sizing: border-box; }
html, body { min-height: 100%; margin: 0; background: transparent; }
body { padding: 1rem; color: #111827; overflow-wrap: anywhere; }
img, video, canvas, svg { max-width: 100%; }
button, input, select, textarea { font: inherit; }
`;

/** Builds the document that the frame shows. */
export function buildPremiumCustomCodeDocument(code: unknown = ""): string {
  return `<!doctype html>
<html lang="es">
<head>
<meta charset="utf-8">
<meta name="viewport" content="width=device-width,initial-scale=1">
<meta http-equiv="Content-Security-Policy" content="${premiumCustomCodePolicy}">
<style>${STYLES}</style>
</head>
<body>${sanitizePremiumCustomCode(code)}</body>
</html>`;
}

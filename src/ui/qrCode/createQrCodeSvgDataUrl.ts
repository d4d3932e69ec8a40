import { buildQrModules } from "./qrModules";

interface QrCodeColours {
  darkColor?: string;
  lightColor?: string;
}

/** Readers need this much light around the symbol. */
const MARGIN = 4;

/** A QR code as the address of a picture. Fails, in words for the person, when the text is too long. */
export function createQrCodeSvgDataUrl(
  text: string,
  { darkColor = "#000", lightColor = "#fff" }: QrCodeColours = {},
): string {
  const { size, isDark } = buildQrModules(text);
  const width = size + 2 * MARGIN;
  const squares = isDark.map((dark, index) => {
    const [column, row] = [index % size, Math.floor(index / size)];
    return dark ? `<rect x="${column + MARGIN}" y="${row + MARGIN}" width="1" height="1"/>` : "";
  });
  const svg = [
    `<svg xmlns="http://www.w3.org/2000/svg" viewBox="0 0 ${width} ${width}" shape-rendering="crispEdges"`,
    ` role="img" aria-label="QR de ingreso Quorvi">`,
    `<rect width="${width}" height="${width}" fill="${escapeAttribute(lightColor)}"/>`,
    `<g fill="${escapeAttribute(darkColor)}">${squares.join("")}</g></svg>`,
  ].join("");
  return `data:image/svg+xml;charset=UTF-8,${encodeURIComponent(svg)}`;
}

const REFERENCES: Record<string, string> = { "&": "&amp;", '"': "&quot;", "<": "&lt;", ">": "&gt;" };

function escapeAttribute(value: string): string {
  return value.replace(/[&"<>]/g, (character) => REFERENCES[character] ?? "");
}

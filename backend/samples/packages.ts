import { disc, fill, shade } from "./drawing";
import { labels } from "./labels";

interface Shape {
  /** The part that is drawn in the package's own colour. */
  body: string;
  /** The part of the body that is in the shade. */
  dark: string;
  /** Lids and caps, which are drawn over everything else. */
  top: string;
  label: [x: number, y: number, size: number];
}

const shapes = {
  bag: {
    body: "M25 20h46l-1 8 4 49q0 5-5 5H27q-5 0-5-5l4-49z",
    dark: "M62 20h9l-1 8 4 49q0 5-5 5h-9z",
    top: shade("M25 20h46l-1 8H26z"),
    label: [47, 54, 1.2],
  },
  bottle: {
    body: "M42 18h12v8c0 7 12 8 12 18v33q0 5-5 5H35q-5 0-5-5V44c0-10 12-11 12-18z",
    dark: "M54 18v8c0 7 12 8 12 18v33q0 5-5 5h-6q4-30-4-64z",
    top: fill("#fff", "M40 11h16v8H40z") + shade("M51 11h5v8h-5z"),
    label: [47, 59, 1],
  },
  can: {
    body: "M32 22h32v54q0 6-6 6H38q-6 0-6-6z",
    dark: "M57 22h7v54q0 6-6 6h-3q3-30 2-60z",
    top: disc("#cbd5de", 48, 22, 16, 4) + disc("#e8edf1", 48, 21, 12, 2.4),
    label: [47, 53, 1],
  },
  tin: {
    body: "M20 50h56v24c0 11-56 11-56 0z",
    dark: "M64 50h12v24c0 4-6 6-14 7 3-9 3-20 2-31z",
    top: disc("#cbd5de", 48, 50, 28, 8) + disc("#e8edf1", 48, 49, 22, 5.4),
    label: [46, 69, 0.75],
  },
  carton: {
    body: "M30 34l6-15h24l6 15v46q0 2-2 2H32q-2 0-2-2z",
    dark: "M56 34l4-15 6 15v46q0 2-2 2h-8z",
    top: fill("#fff", "M35 13h26v7H35z") + shade("M30 34l6-14h24l6 14z"),
    label: [43, 58, 0.9],
  },
  box: {
    body: "M23 26l5-7h44v56l-5 7H25q-2 0-2-2z",
    dark: "M67 26l5-7v56l-5 7z",
    top: `<path fill="#fff" opacity=".35" d="M23 26l5-7h44l-5 7z"/>`,
    label: [45, 54, 1.25],
  },
  jar: {
    body: "M33 31h30q5 3 5 9v36q0 6-6 6H34q-6 0-6-6V40q0-6 5-9z",
    dark: "M58 31h5q5 3 5 9v36q0 6-6 6h-6q5-26 2-51z",
    top: fill("#f3f0ea", "M31 21h34v10H31z") + shade("M57 21h8v10h-8z"),
    label: [46, 57, 1],
  },
  tub: {
    body: "M30 36h36l-4 41q-1 5-5 5H39q-4 0-5-5z",
    dark: "M57 36h9l-4 41q-1 5-5 5h-4z",
    top: fill("#fff", "M27 29h42v7H27z") + shade("M58 29h11v7H58z"),
    label: [46, 58, 0.9],
  },
  tube: {
    body: "M28 16h40l-7 52H35z",
    dark: "M58 16h10l-7 52h-7z",
    top: fill("#fff", "M38 68h20v14H38z") + shade("M51 68h7v14h-7zM28 16h40l-1 5H29z"),
    label: [46, 42, 0.9],
  },
  bar: {
    body: "M14 48l5 2h58l5-2v30l-5-2H19l-5 2z",
    dark: "M19 68h58l5 2v8l-5-2H19l-5 2v-8z",
    top: shade("M14 48l5 2v26l-5 2zM82 48l-5 2v26l5 2z"),
    label: [48, 63, 0.85],
  },
} satisfies Record<string, Shape>;

/** Draws a package, with the picture `label` on it to show what is inside. */
export function drawPackage(kind: keyof typeof shapes, color: string, label: keyof typeof labels): string {
  const { body, dark, top, label: place }: Shape = shapes[kind];
  const [x, y, size] = place;
  const print = `<g transform="translate(${x} ${y})scale(${size})">${labels[label]}</g>`;
  return fill(color, body) + print + shade(dark) + top;
}

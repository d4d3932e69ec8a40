/*
 * Draws the three identity photos as SVG and tells where their files lie. The two sides of the
 * card are put together once, when the module loads, so CARD and write have to stand above them.
 * drawIdentityPhoto sets a card on a table, or beside the owner for the selfie, and returns the
 * picture of the wanted kind.
 */
import { join } from "node:path";
import { disc, fill, line, PHOTOS_FOLDER, shade } from "../drawing";

/**
 * The photos that a store's owner sends to prove her identity. `scripts/drawSamplePictures.ts` makes them from
 * drawings.
 */
export const identityPhotoKinds = ["front", "back", "selfie"] as const;
export type IdentityPhotoKind = (typeof identityPhotoKinds)[number];

/**
 * Twice the 400 by 300 of the drawing's viewBox, in the same 4:3 shape, so nothing has to be
 * stretched or padded.
 */
export const IDENTITY_PHOTO_SIZE = { width: 800, height: 600 };

export const getIdentityPhotoFile = (kind: IdentityPhotoKind): string =>
  join(PHOTOS_FOLDER, "identity", `${kind}.webp`);

export function drawIdentityPhoto(kind: IdentityPhotoKind): string {
  const table = fill("#b9926a", "M0 0h400v300H0z") + line("#a57f58", 3, "M0 70h400M0 150h400M0 232h400");
  // At full size the card is 320 by 200, which leaves 40 at the sides and 50 above and below
  // before it is tilted. In the selfie, 0.42 makes it about 134 by 84.
  const pictures = {
    front: table + placeCard(CARD_FRONT, 40, 50, 1),
    back: table + placeCard(CARD_BACK, 40, 50, 1),
    selfie: fill("#dfe7e2", "M0 0h400v300H0z") + drawOwner(140, 76, 1.5) + placeCard(CARD_FRONT, 232, 188, 0.42),
  };
  return `<svg xmlns="http://www.w3.org/2000/svg" viewBox="0 0 400 300">${pictures[kind]}</svg>`;
}

/**
 * SVG applies these from right to left: the card is scaled, tilted about its own corner and then
 * moved, so x and y are places in the picture and do not shrink with the scale.
 */
const placeCard = (card: string, x: number, y: number, scale: number) =>
  `<g transform="translate(${x} ${y}) rotate(-2) scale(${scale})">${shade("M6 8h320v200H6z")}${card}</g>`;

const write = (x: number, y: number, size: number, text: string) =>
  `<text x="${x}" y="${y}" font-family="sans-serif" font-size="${size}" fill="#33404f">${text}</text>`;

/** Draws the owner. The selfie and the card show the same face. */
function drawOwner(x: number, y: number, scale: number): string {
  const face = [
    fill("#3a2a22", "M8 44C4 8 76 8 72 44v34H8z"),
    fill("#0f766e", "M-10 150c0-40 20-48 50-48s50 8 50 48z"),
    fill("#c98e68", "M30 78h20v30H30z"),
    disc("#d9a07a", 40, 52, 25, 31),
    fill("#3a2a22", "M14 46c2-28 50-30 52 0-12-2-22-8-28-16-4 8-12 14-24 16z"),
    disc("#33261f", 31, 54, 2.4) + disc("#33261f", 49, 54, 2.4),
    line("#a8553f", 2.4, "M32 69q8 6 16 0"),
  ];
  return `<g transform="translate(${x} ${y}) scale(${scale})">${face.join("")}</g>`;
}

const CARD = `<rect width="320" height="200" rx="12" fill="#f3efdc"/>`;

/**
 * The inner svg has a size of its own and cuts off the owner's shoulders, which are 100 wide in a
 * photo of 98.
 */
const CARD_FRONT = [
  CARD,
  fill("#e6c84b", "M0 40h320v5H0z") + fill("#3f6fb5", "M0 45h320v3H0z") + fill("#c8473c", "M0 48h320v3H0z"),
  write(16, 27, 14, "CÉDULA · DOCUMENTO DE MUESTRA"),
  write(16, 78, 11, "NÚMERO") + write(16, 96, 16, "00.000.001"),
  write(16, 120, 11, "APELLIDOS") + write(16, 137, 15, "GIL CÁRDENAS"),
  write(16, 159, 11, "NOMBRES") + write(16, 176, 15, "MARTA"),
  fill("#d5dfe4", "M206 64h98v122h-98z"),
  `<svg x="206" y="64" width="98" height="122" viewBox="0 0 98 122">${drawOwner(9, 8, 1)}</svg>`,
].join("");

const CARD_BACK = [
  CARD,
  write(16, 34, 11, "FECHA DE NACIMIENTO") + write(16, 51, 14, "14-MAY-1985"),
  write(16, 76, 11, "LUGAR") + write(16, 93, 14, "MEDELLÍN"),
  fill("#d9d3bc", "M222 20h78v92h-78z"),
  line("#6d6a5e", 2, "M240 94c-8-44 50-50 42 0M250 96c-6-30 32-34 24 0M260 98c-2-14 10-16 6 0"),
  line("#33404f", 3, "M16 132h280M16 141h244M16 150h280M16 159h210M16 168h262M16 177h280"),
].join("");

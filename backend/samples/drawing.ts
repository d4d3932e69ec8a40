import { createHash } from "node:crypto";
import { readFileSync } from "node:fs";
import { join } from "node:path";

/**
 * Draws one of the sample store's pictures: flat shapes on a pale ground, with light from the left. A drawing is SVG,
 * 96 wide and high, and the things in it stand at height 82.
 */
export function drawPicture(drawing: string, ground: string): string {
  const floor = '<ellipse cx="48" cy="82" rx="30" ry="4" opacity=".1"/>';
  return `<svg xmlns="http://www.w3.org/2000/svg" viewBox="0 0 96 96"><path fill="${ground}" d="M0 0h96v96H0z"/>${floor}${drawing}</svg>`;
}

export const PHOTOS_FOLDER = join(import.meta.dirname, "photos");

/** The folder of the wide photos. */
export const SCENES_FOLDER = join(PHOTOS_FOLDER, "scenes");

export function getPhotoFile(picture: string): string {
  return join(PHOTOS_FOLDER, `${createHash("sha256").update(picture).digest("hex").slice(0, 12)}.webp`);
}

/**
 * Returns a photo of the drawing, like one that a shop has taken. The photo is stored inside its record, so that it
 * shows without a network and goes to the cloud with the catalog. `scripts/drawSamplePictures.ts` makes these photos.
 */
export function toPictureAddress(drawing: string, ground: string): string {
  return `data:image/webp;base64,${readFileSync(getPhotoFile(drawPicture(drawing, ground)), "base64")}`;
}

/** Darkens the side away from the light. */
export function shade(path: string): string {
  return `<path opacity=".1" d="${path}"/>`;
}

export function fill(color: string, path: string): string {
  return `<path fill="${color}" d="${path}"/>`;
}

export function line(color: string, width: number, path: string): string {
  return `<path fill="none" stroke="${color}" stroke-width="${width}" stroke-linecap="round" stroke-linejoin="round" d="${path}"/>`;
}

export function disc(color: string, x: number, y: number, radius: number, height = radius): string {
  return `<ellipse fill="${color}" cx="${x}" cy="${y}" rx="${radius}" ry="${height}"/>`;
}

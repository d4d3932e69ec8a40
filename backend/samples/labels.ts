/*
 * Builds a table of small SVG emblems by name, each a round backing with shapes laid over it. The
 * coordinates centre on 0 0, so an emblem can be moved and scaled with a single transform. Later
 * shapes cover earlier ones, so their order matters.
 */
import { disc, fill, line } from "./drawing";

/**
 * A drop 14 wide and 20 high, from -10 to 10, which fits inside the backing. Water, oil and milk
 * share it and differ in colour or backing.
 */
const DROP = "M0-10c5 7 7 9 7 13a7 7 0 0 1-14 0c0-4 2-6 7-13z";

/**
 * A radius of 13.5 gives the width of 27. The backing comes first, or it would hide the shapes.
 */
const onWhite = (...shapes: string[]) => disc("#fff9ef", 0, 0, 13.5) + shapes.join("");
/**
 * Lets what lies under it show through 30 percent white, so that white shapes such as the milk
 * drop stand out, which they would hardly do on the cream of onWhite. The circle gives no centre,
 * and SVG then takes 0 0.
 */
const onTint = (...shapes: string[]) => `<circle r="13.5" fill="#fff" opacity=".3"/>${shapes.join("")}`;

/** The pictures on packages, which show what is inside. They are 27 wide and high, around the point 0 0. */
export const labels = {
  grain: onWhite(
    fill(
      "#cf9a35",
      "M0 9c-6-3-6-12 0-18 6 6 6 15 0 18zM-9 7c-3-4 0-9 5-10 1 5-1 9-5 10zM9 7c3-4 0-9-5-10-1 5 1 9 5 10z",
    ),
  ),
  corn: onWhite(
    fill("#f0b429", "M0-10c6 4 6 14 0 19-6-5-6-15 0-19z"),
    fill("#5f9e54", "M0 10C-9 9-10 1-8-3c3 3 7 6 8 13zM0 10c9-1 10-9 8-13-3 3-7 6-8 13z"),
  ),
  bean: onWhite(disc("#6b4226", 0, 0, 7, 9), line("#e9d8c3", 1.6, "M2-7c-5 5 2 8-3 14")),
  legume: onWhite(disc("#9c4a3c", -4, 2, 5, 4), disc("#b3604f", 5, -3, 5, 4), disc("#8a3d31", 5, 6, 4, 3)),
  leaf: onWhite(fill("#5f9e54", "M-8 8C-10-4 0-9 9-9 10 1 4 10-8 8z"), line("#e2f1e7", 1.4, "M-7 7 3-3")),
  water: onWhite(fill("#4f93c9", DROP)),
  oil: onWhite(fill("#eab308", DROP)),
  fish: onWhite(fill("#4f7fa8", "M-10 0c5-7 12-7 16-1l4-4v10l-4-4C2 7-5 7-10 0z"), disc("#fff", -5, -1, 1.2)),
  tomato: onWhite(disc("#d64535", 0, 1, 8, 7), fill("#5f9e54", "M-5-6h10L2-3l-2 2-2-2z")),
  orange: onWhite(disc("#f08c2e", 0, 1, 8), fill("#5f9e54", "M0-7c2-4 6-4 8-3-1 3-4 5-8 3z")),
  berry: onWhite(disc("#8e3b76", -4, 3, 5), disc("#a04a86", 4, 3, 5), disc("#7a2f65", 0, -4, 5)),
  lemon: onWhite(disc("#b8cc3c", 0, 0, 9, 7), line("#e9f0b8", 1.4, "M-5 0H5M0-4v8")),
  cocoa: onWhite(fill("#7b4a2c", "M-9-7H9V7H-9z"), line("#a06a45", 1.4, "M0-7V7M-9 0H9")),
  cookie: onWhite(
    disc("#d9a05b", 0, 0, 9),
    disc("#7b4a2c", -3, -3, 1.5),
    disc("#7b4a2c", 4, -1, 1.5),
    disc("#7b4a2c", -1, 4, 1.5),
  ),
  crisp: onWhite(disc("#e3a92f", -3, 2, 7, 5), disc("#f3c757", 4, -3, 6, 4.5)),
  nut: onWhite(fill("#c98d4e", "M-4-9c5-1 6 4 5 7 5 0 8 4 5 8-4 5-9 2-9-3-4-2-6-10-1-12z")),
  milk: onTint(fill("#fff", DROP)),
  crystal: onTint(fill("#fff", "M-8-2 0-9l8 7v9H-8z"), fill("#dbe5ee", "M0 0 8-2v9H0z")),
  bubbles: onTint(disc("#fff", -4, 3, 5), disc("#fff", 5, 0, 4), disc("#fff", 0, -7, 2.5)),
  flower: onTint(
    ...[0, 72, 144, 216, 288].map(
      (turn) => `<ellipse fill="#fff" cy="-6" rx="3.4" ry="4.6" transform="rotate(${turn})"/>`,
    ),
    disc("#f0b429", 0, 0, 3),
  ),
  tooth: onTint(fill("#fff", "M-7-7c4-3 10-3 14 0 1 6-1 9-3 15-3 1-2-6-4-6s-1 7-4 6c-2-6-4-9-3-15z")),
};

import { disc, fill, line, shade } from "../drawing";

const draw = (...shapes: string[]) => shapes.join("");

/** Draws a plate as its guest sees it, with the food on it. */
const plate = (...food: string[]) =>
  draw(disc("#fff", 48, 60, 38, 21), disc("#e6ebef", 48, 59, 30, 15.5), disc("#fff", 48, 60, 29, 15), ...food);

/** Draws a bowl of black clay, with soup up to the rim. */
const bowl = (soup: string, ...food: string[]) =>
  draw(
    fill("#3b3733", "M14 50h68c0 20-12 32-34 32S14 70 14 50z"),
    shade("M66 50h16c0 20-12 32-34 32 14-6 20-18 18-32z"),
    disc("#57514b", 48, 50, 34, 11),
    disc(soup, 48, 51, 29, 8.5),
    ...food,
    line("#b8a999", 3, "M36 32c-5-5 4-7 0-13M50 30c-5-5 4-7 0-13M64 32c-5-5 4-7 0-13"),
  );

const glass = (drink: string, foam: string, ...garnish: string[]) =>
  draw(
    ...garnish,
    fill("#fff", "M28 24h40l-5 54q0 4-5 4H38q-5 0-5-4z"),
    fill(drink, "M31 34h34l-4 42q0 3-4 3H39q-4 0-4-3z"),
    disc(foam, 48, 34, 17, 4),
    shade("M58 24h10l-5 54q0 4-5 4h-6q7-28 6-58z"),
  );

const egg = (x: number, y: number) => disc("#fff", x, y, 10, 6.5) + disc("#f2b134", x, y - 1, 4.4, 3.2);
const empanada = (x: number, y: number) =>
  fill("#e0a035", `M${x - 16} ${y}c2-18 30-18 32 0z`) +
  line("#b9762a", 2.4, `M${x - 15} ${y}h30`) +
  line("#f3cf86", 2.4, `M${x - 8} ${y - 7}c2-3 5-4 8-4`);
const patacon = (x: number, y: number) =>
  disc("#c98a2a", x, y + 3, 13, 7) + disc("#f2c54e", x, y, 13, 7) + disc("#d64535", x, y - 2, 7, 3.4);

/** Drawings of what comes from the kitchen and the bar. */
export const dishes = {
  empanadas: plate(empanada(33, 58), empanada(63, 58), empanada(48, 70)),
  patacones: plate(patacon(32, 58), patacon(62, 57), patacon(47, 67)),
  bandeja: plate(
    disc("#8a3d31", 32, 56, 11, 7),
    disc("#fff8e8", 48, 51, 11, 6),
    line("#a8402f", 7, "M58 66c6 3 12 0 14-6"),
    fill("#f0b429", "M22 66c6-4 14-4 19 1-5 4-14 4-19-1z"),
    disc("#9dbb3a", 64, 53, 8, 4.6),
    egg(48, 64),
  ),
  ajiaco: bowl(
    "#edc75a",
    disc("#f5e2a0", 36, 51, 7, 3.6),
    disc("#fff", 54, 49, 8, 3.4),
    disc("#5f7a3a", 62, 53, 2.4, 1.6),
    disc("#5f7a3a", 46, 55, 2.4, 1.6),
  ),
  sancocho: bowl(
    "#c9a24a",
    disc("#f2d98a", 38, 52, 8, 3.6),
    fill("#d08a4a", "M50 46c7-3 14 0 16 4-5 4-13 4-16-4z"),
    line("#5f9e54", 2, "M44 48l4 2M58 56l5-1M34 47l3-1"),
  ),
  trout: plate(
    fill("#e0956a", "M18 60c9-13 30-16 44-4l12-8-2 12 4 11-14-6c-14 11-35 8-44-5z"),
    line("#f5c6a4", 2.4, "M34 53c4 4 4 10 0 14M45 51c4 5 4 12 0 17"),
    disc("#3b3733", 26, 58, 1.8),
    disc("#d9e08a", 60, 71, 7, 4),
  ),
  churrasco: plate(
    fill("#8a4a34", "M22 58c2-12 20-14 32-10 12 2 16 10 10 16-8 8-44 10-42-6z"),
    line("#5c2f20", 3, "M32 52l8 14M43 50l8 15M54 50l6 10"),
    disc("#e9c46a", 68, 66, 7, 4.4),
    disc("#5f9e54", 73, 57, 5, 3.4),
  ),
  flan: plate(
    fill("#e8b04a", "M32 46h32l5 20c0 7-42 7-42 0z"),
    shade("M57 46h7l5 20c0 4-10 5-17 5 6-8 7-16 5-25z"),
    disc("#8a4a20", 48, 46, 16, 5),
    line("#8a4a20", 3, "M34 50v8M60 50v11"),
  ),
  brevas: plate(
    fill("#5b3a56", "M26 62c0-9 6-11 8-18 3 7 11 9 11 18 0 10-19 10-19 0z"),
    fill("#6b4565", "M50 62c0-9 6-11 8-18 3 7 11 9 11 18 0 10-19 10-19 0z"),
    disc("#b9713a", 47, 70, 13, 4.6),
  ),
  coconutLemonade: glass("#eef3dc", "#fff", disc("#b8cc3c", 66, 24, 10), disc("#e9f0b8", 66, 24, 7)),
  blackberryJuice: glass("#8e3b76", "#c27fae", disc("#6e2a5a", 62, 22, 5), disc("#8e3b76", 69, 25, 5)),
  beer: glass("#e3a52b", "#fff8e8"),
} satisfies Record<string, string>;

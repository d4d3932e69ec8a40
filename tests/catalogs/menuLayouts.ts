/** Menus and price lists in the style of Colombian shops. */
export interface PrintedDish {
  name: string;
  price: number;
  description?: string;
  /** A colour with which the whole photo is filled. */
  photo?: string;
}

export type MenuLayout = (title: string, dishes: PrintedDish[]) => string;

const amount = (value: number) => value.toLocaleString("es-CO");

const page = (style: string, content: string) => `<!doctype html><meta charset="utf-8"><style>
  * { box-sizing: border-box; }
  body { margin: 0; padding: 28px 40px; width: 800px; background: #fff; color: #111; font: 17px/1.4 Arial, sans-serif; }
  ${style}</style>${content}`;

/** The menu of a corner restaurant, with a row of dots between each name and its price. */
export const dottedMenu: MenuLayout = (title, dishes) =>
  page(
    `.dish { display: flex; overflow: hidden; } .dots { flex: 1; overflow: hidden; white-space: nowrap; margin: 0 6px; }
     small { display: block; margin-bottom: 10px; font-size: 15px; }`,
    `<h1>${title}</h1>${dishes
      .map(
        ({ name, price, description = "" }) =>
          `<div class="dish">${name}<span class="dots">${".".repeat(200)}</span>$ ${amount(price)}</div><small>${description}</small>`,
      )
      .join("")}`,
  );

/** The menu of a city café, in two columns and without currency signs. */
export const columnMenu: MenuLayout = (title, dishes) =>
  page(
    `body { font-family: Georgia, serif; } main { columns: 2; column-gap: 50px; }
     section { break-inside: avoid; margin-bottom: 14px; } b { display: flex; justify-content: space-between; }`,
    `<h1>${title}</h1><main>${dishes
      .map(
        ({ name, price, description = "" }) =>
          `<section><b><span>${name}</span><span>${amount(price)}</span></b>${description}</section>`,
      )
      .join("")}</main>`,
  );

/** The price list of a clothes shop, with a photo on each card. */
export const photoCatalog: MenuLayout = (title, dishes) =>
  page(
    `main { display: grid; grid-template-columns: repeat(3, 1fr); gap: 20px; } img { width: 100%; height: 130px; }
     b, span { display: block; }`,
    `<h1>${title}</h1><main>${dishes
      .map(
        ({ name, price, description = "", photo }) =>
          `<section>${photo ? `<img src="${photo}">` : ""}<b>${name}</b><span>$ ${amount(price)}</span>${description}</section>`,
      )
      .join("")}</main>`,
  );

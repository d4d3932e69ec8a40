import type { PhotoReader } from "../../services/outsideServices";

/** Stands in for the service that reads photos. It finds the same invoice in every photo. */
export const samplePhotoReader: PhotoReader = {
  readPhoto: async () => ({
    pageCount: 1,
    text: rows.map((row) => row.map(([, text]) => text).join(" ")).join("\n"),
    words: listWords(),
  }),
};

type Cell = [x: number, text: string];

/** The invoice's rows. Each cell has its distance from the left edge, in percent of the page's width. */
const rows: Cell[][] = [
  [[6, "DISTRIBUIDORA EL ROBLE SAS"]],
  [[6, "NIT 900.123.456-7"]],
  [[6, "FACTURA ELECTRONICA DE VENTA No. FE-2041"]],
  [[6, "Fecha de emision: 2026-03-14"]],
  [[6, "Cliente: Tienda El Faro"]],
  [[6, "Forma de pago: Contado"]],
  [
    [6, "Codigo"],
    [20, "Descripcion"],
    [56, "Cantidad"],
    [69, "Valor unitario"],
    [87, "Total"],
  ],
  [
    [6, "AR500"],
    [20, "Arroz Diana 500 g"],
    [59, "12"],
    [72, "2.500"],
    [87, "30.000"],
  ],
  [
    [6, "AC900"],
    [20, "Aceite Girasol 900 ml"],
    [59, "6"],
    [72, "9.800"],
    [87, "58.800"],
  ],
  [
    [6, "PA250"],
    [20, "Panela Pulverizada 250 g"],
    [59, "10"],
    [72, "3.120"],
    [87, "31.200"],
  ],
  [
    [69, "Subtotal"],
    [87, "120.000"],
  ],
  [
    [69, "IVA"],
    [87, "0"],
  ],
  [
    [69, "Total a pagar"],
    [87, "120.000"],
  ],
];

const CHARACTER_WIDTH = 0.9;
const ROW_HEIGHT = 4;
const TEXT_HEIGHT = 1.8;

/** Lists the words with their corners, as fractions of the page. */
function listWords() {
  return rows.flatMap((cells, row) =>
    cells.flatMap(([start, text]) => {
      const top = 6 + row * ROW_HEIGHT;
      return [...text.matchAll(/\S+/g)].map(({ 0: word, index }) => {
        const left = start + index * CHARACTER_WIDTH;
        const [right, bottom] = [left + word.length * CHARACTER_WIDTH, top + TEXT_HEIGHT];
        const corners = [
          [left, top],
          [right, top],
          [right, bottom],
          [left, bottom],
        ] as const;
        return { text: word, confidence: 0.96, vertices: corners.map(([x, y]) => ({ x: x / 100, y: y / 100 })) };
      });
    }),
  );
}

/** The application's screens, as files of the site. Each keeps its place on the page before it arrives. */
const SCREENSHOTS = {
  finance: { file: "finanzas-real.jpg", width: 1080, height: 2264, text: "Finanzas reales de Quorvi" },
  sale: { file: "pos-real.jpg", width: 1080, height: 2340, text: "Punto de venta real de Quorvi" },
  inventory: { file: "inventario-real.jpg", width: 1080, height: 2265, text: "Inventario real de Quorvi" },
  menu: { file: "menu-real.jpg", width: 1079, height: 2267, text: "Menú real de Quorvi" },
  orders: { file: "pedidos-real.jpg", width: 1080, height: 2271, text: "Pedidos reales de Quorvi" },
  catalog: { file: "catalogo-real.jpg", width: 1080, height: 2243, text: "Catálogo real de Quorvi" },
  catalogImport: {
    file: "importar-catalogo-real.png",
    width: 591,
    height: 1220,
    text: "Importación de catálogo en Quorvi",
  },
};

export type Screenshot = keyof typeof SCREENSHOTS;

const LOADING = {
  first: ' fetchpriority="high"',
  early: "",
  late: ' loading="lazy" decoding="async"',
};

export function screenshot(name: Screenshot, loading: keyof typeof LOADING = "late"): string {
  const { file, width, height, text } = SCREENSHOTS[name];
  return `<img class="screenshot" src="/landing-real-owner/${file}" width="${width}" height="${height}" alt="${text}" style="--quorvi-screen-ratio:${width} / ${height}"${LOADING[loading]}>`;
}

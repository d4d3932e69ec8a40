import type { PremiumStoreConfig } from "../src/store-design/storeConfig";

/** Returns the same store with eight pages, and a free layout with the given number of elements on its first page. */
export function enlargeDesign(config: PremiumStoreConfig, elementCount: number): PremiumStoreConfig {
  const { builder } = config;
  if (!builder || elementCount === 0) return config;
  const settings = { title: "Diseño grande", layoutTree: { sections: [drawGrid(elementCount)] } };
  const large = { id: "large", type: "layout", settings };
  const pages = builder.pages.map((page) =>
    page.id === "home" ? { ...page, sectionIds: ["header", "hero", "large", ...page.sectionIds.slice(3)] } : page,
  );
  const more = ["regalos", "eventos"].map((id) => ({
    id,
    type: "custom",
    title: id,
    sectionIds: ["textImage", "faq"],
  }));
  return {
    ...config,
    builder: { ...builder, pages: [...pages, ...more], sections: { ...builder.sections, large } },
  } as unknown as PremiumStoreConfig;
}

function drawGrid(elementCount: number) {
  const children = Array.from({ length: Math.ceil(elementCount / 6) }, (_, place) => ({
    nodeType: "container",
    id: `card-${place}`,
    mode: "flex",
    settings: { direction: "column", gap: 8 },
    children: Array.from({ length: Math.min(6, elementCount - place * 6) }, (_, row) => ({
      nodeType: "element",
      id: `card-${place}-text-${row}`,
      kind: "text",
      props: { text: row === 0 ? `Tarjeta ${place + 1}` : `Línea ${row} de la tarjeta`, as: row === 0 ? "h3" : "p" },
    })),
  }));
  const grid = { nodeType: "container", id: "cards", mode: "grid", settings: { columns: 4, gap: 24 }, children };
  return { nodeType: "section", id: "cards-section", children: [grid] };
}

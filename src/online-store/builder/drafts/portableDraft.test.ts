/*
 * Sends designs through export and import as text, with the same sample store on both sides, and
 * checks what survives, what is refused and with which message. `read` is the common way in: it
 * pastes strings as they are and writes anything else as JSON first.
 */
import { expect, test } from "vitest";
import { normalizePremiumBuilder, type PremiumBuilder } from "../../../store-design/builderDocument";
import { normalizePremiumStoreConfig } from "../../../store-design/storeConfig";
import { designSampleStore } from "../../../store-design/testing/designStore";
import { DRAFT_TOO_LARGE, importPremiumBuilderDraft } from "./importDraft";
import { buildPremiumBuilderDraftFile, MAX_DRAFT_BYTES, serializePremiumBuilderDraftFile } from "./portableDraft";

const store = { id: "s1", name: "Luz del Sur" };
const config = normalizePremiumStoreConfig(designSampleStore(), store);
const document = config.builder as PremiumBuilder;
const read = (file: unknown) =>
  importPremiumBuilderDraft(typeof file === "string" ? file : JSON.stringify(file), config, store);

test("a design comes back whole on another device, as a draft", () => {
  // A date without a time is read as midnight UTC, so the expected time doesn't depend on the time
  // zone of the machine.
  const text = serializePremiumBuilderDraftFile(document, config, store, { exportedAt: "2026-03-05" });
  expect(JSON.parse(text)).toMatchObject({
    exportedAt: "2026-03-05T00:00:00.000Z",
    builder: { publish: { status: "draft", publishedAt: document.publish.publishedAt } },
  });
  const answer = read(text);
  if (!answer.ok) throw new Error(answer.error);
  // The import sets `draftUpdatedAt` to the present moment, so `publish` is blanked on both sides
  // here and checked separately below.
  expect({ ...answer.builder, publish: {} }).toEqual({ ...document, publish: {} });
  expect(answer.builder.publish).toMatchObject({ status: "draft", draftUpdatedAt: expect.stringMatching(/^20/) });
  expect(answer.summary).toMatchObject({ brandName: config.brand.name, publishStatus: "draft" });
});

test("a long design is written densely enough to be read back", () => {
  const texts = Array.from({ length: 30 }, (_, place) => ({
    id: `text-${place}`,
    nodeType: "element",
    kind: "text",
    props: { text: "Hecho a mano" },
  }));
  // Many short nodes at a great depth make indentation a large share of the text, which is what
  // separates the two ways of writing it.
  const free = { nodeType: "container", mode: "flex", children: texts };
  const sections = ["a", "b", "c", "d"].map((id) => [
    id,
    { id, type: "layout", settings: { layoutTree: [{ id: "s", nodeType: "section", children: [free] }] } },
  ]);
  const long = normalizePremiumBuilder(
    { ...document, sections: { ...document.sections, ...Object.fromEntries(sections) } },
    config,
    store,
  );
  const file = buildPremiumBuilderDraftFile(long, config, store);
  // Makes sure that the indented text is really too long, otherwise the test could pass without
  // reaching the dense form. The string length is enough for this, as the UTF-8 size is never
  // smaller.
  expect(JSON.stringify(file, null, 2).length).toBeGreaterThan(MAX_DRAFT_BYTES);
  expect(read(serializePremiumBuilderDraftFile(long, config, store))).toMatchObject({ ok: true });
});

/**
 * An empty builder is enough to be imported, so in the cases that spread this draft the one
 * changed field causes the refusal.
 */
const draft = { format: "quorvi_premium_builder_draft", version: 1, builder: {} };
const NO_DRAFT = "Este archivo no parece ser un borrador portable del builder premium.";
const NOT_ALLOWED = "El borrador incluye datos que no pertenecen al builder visual.";

// In "too much", each á takes two bytes: 262,144 of them fill the limit of 524,288, and the two
// quotation marks exceed it. In "no pages", `JSON.stringify` leaves out the undefined builder, so
// the key is missing from the text.
test.each([
  { name: "nothing", file: "  ", error: "Pega un borrador JSON exportado desde Quorvi." },
  { name: "too much", file: `"${"á".repeat(MAX_DRAFT_BYTES / 2)}"`, error: DRAFT_TOO_LARGE },
  {
    name: "half a text",
    file: "{",
    error: "El JSON no se pudo leer. Revisa que este completo y sin cambios manuales peligrosos.",
  },
  { name: "a list", file: "[]", error: NO_DRAFT },
  {
    name: "a newer version",
    file: { ...draft, version: 2 },
    error: "La version del borrador no es compatible con este builder.",
  },
  { name: "products", file: { ...draft, builder: { products: [] } }, error: NOT_ALLOWED },
  { name: "tokens", file: { ...draft, tokens: {} }, error: NOT_ALLOWED },
  { name: "no pages", file: { ...draft, builder: undefined }, error: NO_DRAFT },
])("$name is refused", ({ file, error }) => {
  expect(read(file)).toEqual({ ok: false, error });
});

test("what lies deeper and a version written as a text are let in", () => {
  expect(read({ ...draft, version: "1", builder: { theme: { items: [] } } }).ok).toBe(true);
});

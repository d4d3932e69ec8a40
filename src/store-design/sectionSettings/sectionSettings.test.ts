/*
 * Checks what stored section settings become when they are read: which defaults fill the gaps,
 * where limits lie and that a second reading changes nothing. The last test covers the styles that
 * are computed from a picture's crop. Many cases store only one or two values and compare only the
 * fields they name.
 */
import { expect, test } from "vitest";
import { getPremiumImageFrameStyle, getPremiumImageMediaStyle, normalizePremiumImageCrop } from "../imageFraming";
import { type PremiumSectionType, premiumSectionTypeLabels } from "../sectionTypes";
import { readPremiumSectionSettings } from "./sectionSettings";

const store = { hero: { title: "" }, brand: { name: "Café Luna", coverImageUrl: "https://quorvi.test/luna.webp" } };

test("a cover begins with the store's name and photo, and keeps what its owner emptied", () => {
  const cover = readPremiumSectionSettings("hero", {}, store);
  expect(cover).toMatchObject({ title: "Café Luna", imageUrl: store.brand.coverImageUrl, primaryCta: "Ver productos" });
  // This reading gets no store, so the name and photo can only come from the settings themselves.
  expect(readPremiumSectionSettings("hero", cover)).toEqual(cover);
  // An empty title counts as typed, so the store's name doesn't return.
  expect(readPremiumSectionSettings("hero", { ...cover, title: "" }, store).title).toBe("");
});

test.each([
  {
    type: "benefits",
    stored: { items: [] },
    read: { items: [{ id: "benefit-1", title: "Compra segura" }, {}, {}, {}] },
  },
  { type: "featuredProducts", stored: {}, read: { source: "featured", title: "Productos destacados", limit: 8 } },
  {
    type: "catalog",
    stored: { cardStyle: "gold" },
    read: { source: "all", title: "Productos", cardStyle: "soft" },
  },
  { type: "catalog", stored: { title: " " }, read: { title: "" } },
  { type: "button", stored: {}, read: { href: "#premium-products", label: "Conocer mas", variant: "primary" } },
  { type: "button", stored: { href: " Java\tScript:alert(1)" }, read: { href: "" } },
  { type: "link", stored: { href: "https://quorvi.test" }, read: { href: "https://quorvi.test", variant: "text" } },
  { type: "footer", stored: { columns: 2.6 }, read: { columns: 3 } },
  { type: "footer", stored: { columns: 9 }, read: { columns: 5 } },
  { type: "header", stored: { position: "static" }, read: { sticky: false, cartVisible: true } },
  { type: "divider", stored: { color: "FFF" }, read: { color: "#ffffff" } },
  { type: "divider", stored: { color: "blue" }, read: { color: "#d1d5db" } },
  { type: "spacer", stored: { height: 2 }, read: { height: 8 } },
  { type: "spacer", stored: { height: "alto" }, read: { height: 64 } },
  { type: "layout", stored: {}, read: { layoutTree: { sections: [{ label: "Seccion libre" }] } } },
  { type: "policies", stored: { old: true }, read: { title: "Politicas", text: "" } },
] as const)("$type with $stored is read as $read", ({ type, stored, read }) => {
  // `toMatchObject` ignores fields that aren't named, but arrays must have the same length. The
  // empty objects in the case for benefits therefore require four entries.
  expect(readPremiumSectionSettings(type, stored)).toMatchObject(read);
});

test("a picture's address is kept whole, or not at all", () => {
  // `padEnd` fills the address with `a` up to the wanted length. A length of 2,048 is the last one
  // kept; one more character empties the address instead of cutting it, since a shortened address
  // would lead elsewhere.
  const read = (length: number) =>
    readPremiumSectionSettings("image", { imageUrl: "https://quorvi.test/".padEnd(length, "a") }).imageUrl.length;
  expect([read(1_900), read(2_048), read(2_049)]).toEqual([1_900, 2_048, 0]);
});

test("what was read once stays as it is", () => {
  for (const type of Object.keys(premiumSectionTypeLabels) as PremiumSectionType[]) {
    const settings = readPremiumSectionSettings(type, { old: true }, store);
    // The type is passed as the message, so a failure names the section whose settings changed.
    expect(readPremiumSectionSettings(type, settings, store), type).toEqual(settings);
    expect(settings).not.toHaveProperty("old");
  }
});

test("a form asks for a name and a telephone until its owner asks for something else", () => {
  expect(readPremiumSectionSettings("newsletter", {}).formFields.map(({ id }) => id)).toEqual([
    "name",
    "phone",
    "message",
  ]);
  // With the empty text put before them, these make 21 options. Getting the first twelve of these
  // back shows that blanks are removed before the list is cut.
  const options = Array.from({ length: 20 }, (_, place) => `Opción ${place}`);
  const [first, second] = readPremiumSectionSettings("contact", {
    formFields: [{ required: true }, { label: "", type: "single", options: ["", ...options] }],
  }).formFields;
  expect(first).toMatchObject({
    id: "field-1",
    label: "Campo 1",
    type: "text",
    visibility: "required",
    required: true,
  });
  // An emptied label stays empty, whereas the first question, which has no label at all, is called
  // `Campo 1`.
  expect(second).toMatchObject({ label: "", visibility: "optional", options: options.slice(0, 12) });
});

test("a picture is moved, enlarged, turned and mirrored in this order", () => {
  const imageCrop = { x: 10, y: -5, zoom: 2, rotation: 90, flipX: true, mask: "rounded", aspectRatio: "4:3" };
  // The order changes the result: written after `scale(2)`, the shift of 10% would be doubled to
  // 20%.
  expect(getPremiumImageMediaStyle({ imageCrop, imageFocalPoint: "top" })).toMatchObject({
    objectFit: "cover",
    objectPosition: "50% 12%",
    transform: "translate(10%, -5%) scale(2) rotate(90deg) scale(-1, 1)",
  });
  expect(getPremiumImageFrameStyle({ imageCrop })).toEqual({
    overflow: "hidden",
    aspectRatio: "4 / 3",
    borderRadius: "12%",
  });
  // With both options off, only the clipping of the frame is left.
  expect(getPremiumImageFrameStyle({ imageCrop }, {}, { respectMask: false, respectAspectRatio: false })).toEqual({
    overflow: "hidden",
  });
  // A zoom above the range ends at its limit, while an unknown aspect ratio falls back to `auto`.
  expect(normalizePremiumImageCrop({ mask: "circle", zoom: 7, aspectRatio: "5:1" })).toMatchObject({
    radius: 0,
    zoom: 4,
    aspectRatio: "auto",
  });
});

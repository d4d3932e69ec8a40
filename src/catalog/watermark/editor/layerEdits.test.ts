/*
 * Checks the edits as pure functions from settings to a patch, without any screen. Each case
 * starts from partial settings, has them completed by the real normalization, applies one edit and
 * normalizes the result again, as the form does. What is expected is therefore what would be kept,
 * with limits applied, and not the bare patch.
 */
import { expect, test } from "vitest";
import { normalizeCatalogWatermark } from "../../../inventory/media/watermark/watermarkSettings";
import { addLayer, changeLayer, removeLayer, switchWatermark, type WatermarkEdit } from "./layerEdits";

const name = "El Faro";
/**
 * Only the fields that matter to a case are given; normalization fills in the others.
 */
const written = { text: "Tostado hoy" };
const picture = { type: "image", imageUrl: "https://a.co/logo.png" };

// A case without `before` starts from an empty object, that is, from the defaults. In `after`,
// fields that are left out aren't checked, but a list must have the same length, so `[written]`
// also proves that there is no second layer. Two cases show where the fallbacks differ: switching
// on with a blank name leaves the text empty, while adding a text layer without a name writes "Mi
// tienda".
test.each<{ what: string; before?: object; edit: WatermarkEdit; after: object }>([
  {
    what: "switched on, a mark without words says the store's name",
    edit: switchWatermark(true, name),
    after: { enabled: true, layers: [{ text: name }] },
  },
  {
    what: "a text that is there stays",
    before: { layers: [written] },
    edit: switchWatermark(true, name),
    after: { enabled: true, layers: [written] },
  },
  {
    what: "a store without a name has none to give",
    edit: switchWatermark(true, " "),
    after: { enabled: true, layers: [{ text: "" }] },
  },
  {
    what: "a second layer stands in the middle, and the mark goes on",
    before: { layers: [written] },
    edit: addLayer("text", ""),
    after: { enabled: true, layers: [written, { text: "Mi tienda", position: "center", enabled: true }] },
  },
  {
    what: "a picture's layer begins without words",
    before: { layers: [written] },
    edit: addLayer("image", name),
    after: { layers: [written, { type: "image", text: "", imageUrl: "" }] },
  },
  {
    what: "one of two is taken out",
    before: { layers: [written, picture] },
    edit: removeLayer(0),
    after: { layers: [picture] },
  },
  { what: "the last one stays", before: { layers: [written] }, edit: removeLayer(0), after: { layers: [written] } },
  {
    what: "a layer that is chosen anew shows, within the limits of each field",
    before: { enabled: false, layers: [{ ...written, enabled: false }, picture] },
    edit: changeLayer(0, { enabled: true, textSize: 100 }),
    after: { enabled: true, layers: [{ ...written, enabled: true, textSize: 72 }, picture] },
  },
  {
    what: "a new colour alone switches nothing on",
    before: { enabled: false, layers: [written] },
    edit: changeLayer(0, { color: "#ff0000" }),
    after: { enabled: false, layers: [{ color: "#ff0000" }] },
  },
])("$what", ({ before = {}, edit, after }) => {
  // The settings are wrapped in `catalogWatermark` here and passed bare in the next step;
  // normalization takes both shapes.
  const settings = normalizeCatalogWatermark({ catalogWatermark: before });
  // The edit sees complete settings, and its patch is laid over them, so fields that it doesn't
  // name survive. The second normalization applies the limits: a text size of 100 comes out as 72.
  const edited = normalizeCatalogWatermark({ ...settings, ...edit(settings) });
  expect(edited).toMatchObject(after);
});

// @vitest-environment jsdom
import { expect, test, vi } from "vitest";
import { createPosSaleStore } from "../../sale/posSaleState";
import { createTestShell } from "../../testing/posShell";
import { stubCanvases } from "../../testing/testCanvas";
import { buildCartReceiptSections } from "../receiptSections";
import { buildQuoteImage } from "./buildQuoteImage";

// A logo is found although logoSources is empty below, so the first drawing has one to leave out.
vi.mock("./quoteLogo", () => ({ loadQuoteLogoImage: async () => new Image() }));

test("a logo that can be shown and not saved is left out", async () => {
  const picture = new Blob(["PNG"]);
  const { drawImage, toBlob } = stubCanvases(picture);
  // Fails once, as a browser does when a canvas holds an image from another origin; the next call
  // gives the picture.
  toBlob.mockImplementationOnce(() => {
    throw new DOMException("The canvas holds a picture from elsewhere", "SecurityError");
  });
  const cart = [{ id: "coffee", name: "Café", price: 4_500, cost: 0, quantity: 2 }];
  const sections = buildCartReceiptSections(createPosSaleStore({ cart }).getState(), createTestShell());
  expect(await buildQuoteImage(sections, { storeName: "Café Alma", logoSources: [] })).toBe(picture);
  // Two attempts to save but one drawn image: the second drawing was made without the logo.
  expect(drawImage).toHaveBeenCalledOnce();
  expect(toBlob).toHaveBeenCalledTimes(2);
});

// @vitest-environment jsdom
import { expect, test, vi } from "vitest";
import { stubCanvases } from "../../../pos/testing/testCanvas";
import { renderReceiptImagePayload } from "./receiptImage";

// Supplies a logo without loading anything, so the empty `storeLogo` below doesn't matter.
vi.mock("./receiptLogo", () => ({ loadReceiptLogo: async () => new Image() }));

test("a logo that can be shown and not saved is left out", async () => {
  const picture = new Blob(["PNG"]);
  const { drawImage, toBlob } = stubCanvases(picture);
  // Only the first attempt to save fails; the second one gets the stub's picture.
  toBlob.mockImplementationOnce(() => {
    throw new DOMException("The canvas holds a picture from elsewhere", "SecurityError");
  });
  const sections = [{ items: [{ name: "Café", price: 4_500, quantity: 2 }] }];
  const { blob } = await renderReceiptImagePayload({ sections, storeName: "Café Alma", storeLogo: "" });
  expect(blob).toBe(picture);
  // The logo is drawn in the first attempt alone. A single section isn't stacked, so no other
  // `drawImage` call adds to the count.
  expect(drawImage).toHaveBeenCalledOnce();
  expect(toBlob).toHaveBeenCalledTimes(2);
});

// @vitest-environment jsdom
import { expect, test, vi } from "vitest";
import { normalizePremiumBuilder } from "../../../store-design/builderDocument";
import { normalizePremiumStoreConfig } from "../../../store-design/storeConfig";
import { click, find, findButton, prepareTestPage } from "../../../ui/controls/testing/testPage";
import { PremiumTemplatesGallery } from "./PremiumTemplatesGallery";

const show = prepareTestPage();

// The gallery keeps no preview state, so the click merely reports the id and the second rendering
// passes it in as the chosen preview.
test("a template is looked at before it is applied, with what it would change", () => {
  const draft = normalizePremiumStoreConfig({ brand: { name: "Luz del Sur" } });
  // The same mocks serve both renderings, so the call counts add up over the whole test.
  const handlers = { onPreview: vi.fn(), onCancelPreview: vi.fn(), onApply: vi.fn() };
  const gallery = { builder: normalizePremiumBuilder(null, draft), draft, store: { id: "luz" }, ...handlers };
  show(<PremiumTemplatesGallery {...gallery} previewTemplateId="" />);
  expect(document.querySelectorAll("[data-premium-builder-template-card]")).toHaveLength(13);
  expect(document.querySelector("[data-premium-builder-template-preview]")).toBeNull();
  click(find('[data-premium-builder-template-card="estudio_agenda"] button'));
  expect(handlers.onPreview).toHaveBeenCalledExactlyOnceWith("estudio_agenda");

  show(<PremiumTemplatesGallery {...gallery} previewTemplateId="estudio_agenda" />);
  const { textContent } = find('[data-premium-builder-template-preview="estudio_agenda"]');
  // The text content joins figures and labels without spaces, value first: 9 sections on the home
  // page now, 11 with the template.
  expect(textContent).toContain("9Actual11Final");
  expect(textContent).toContain("Kit multipagina · Studio Services");
  expect(textContent).toContain(
    "Cambia paleta, tipografia, botones, tarjetas, espaciado. El estado queda en borrador.",
  );
  click(findButton("Aplicar plantilla"));
  expect(handlers.onApply).toHaveBeenCalledExactlyOnceWith("estudio_agenda");
  // Nobody pressed cancel here. Applying closes the preview too, which accounts for this one call.
  expect(handlers.onCancelPreview).toHaveBeenCalledOnce();
});

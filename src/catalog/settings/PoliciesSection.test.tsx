import { act, useState } from "react";
import { expect, test } from "vitest";
import { click, find, findButton, insert, prepareTestPage } from "../../ui/controls/testing/testPage";
import { PoliciesSection } from "./PoliciesSection";
import { type PoliciesValues, policiesSettings } from "./policiesSettings";

const show = prepareTestPage();
let form: PoliciesValues;

function Settings({ contentHtml }: { contentHtml: string }) {
  const store = { id: "S1", name: "Tienda Sol", catalogPolicies: { enabled: true, contentHtml, title: "Cambios" } };
  const [values, setValues] = useState(() => policiesSettings.read(store));
  form = values;
  const change = (patch: Partial<PoliciesValues>) => setValues((present) => ({ ...present, ...patch }));
  const props = { values, change, store } as unknown as Parameters<typeof PoliciesSection>[0];
  return <PoliciesSection {...props} />;
}

test("the title is written word by word, and is the usual one where it is deleted", async () => {
  show(<Settings contentHtml="" />);
  click(findButton("Configurar página"));
  await act(async () => import("./PoliciesDialog"));
  const field = find<HTMLInputElement>("#catalog-policies-title");
  insert(field, " ");
  insert(field, "y");
  expect(field.value).toBe("Cambios y");
  field.select();
  insert(field, "", "deleteContentBackward");
  expect(field.value).toBe("");
  expect(form.catalogPolicies.title).toBe("Políticas de garantía y devolución");
  act(() => field.dispatchEvent(new FocusEvent("focusout", { bubbles: true })));
  expect(field.value).toBe("Políticas de garantía y devolución");
});

test.each([
  { contentHtml: "<p> </p>", line: "Configura el contenido para mostrar el enlace en el catálogo público." },
  { contentHtml: "<p>Treinta <b>días</b></p>", line: "Treinta días" },
])("below the page's address stands what buyers find there: $line", ({ contentHtml, line }) => {
  show(<Settings contentHtml={contentHtml} />);
  expect(document.body.textContent).toContain("https://tienda-sol.quorvi.localhost/politicas");
  expect(document.body.textContent).toContain(line);
  click(find("[role=switch]"));
  expect(document.body.textContent).not.toContain(line);
  click(find("[role=switch]"));
  expect(form.catalogPolicies.title).toBe("Cambios");
});

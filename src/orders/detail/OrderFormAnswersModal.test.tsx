import { expect, test } from "vitest";
import type { Fields } from "../../core/rules/cloudValues";
import { click, find, findButton, prepareTestPage } from "../../ui/controls/testing/testPage";
import { OrderFormAnswersModal } from "./OrderFormAnswersModal";

const show = prepareTestPage();
let handedOver: string[] = [];

function open(record: Fields): string | null {
  handedOver = [];
  const handOver = (how: string) => (text: string) => void handedOver.push(`${how}: ${text}`);
  const actions = { onCopy: handOver("copy"), onShare: handOver("share"), onClose() {}, showNotification() {} };
  show(<OrderFormAnswersModal record={record} isOpen {...actions} />);
  return find("[data-quorvi-modal-body]").textContent;
}

test("a store reads what a buyer answered, and hands it on as a text", () => {
  const formAnswers = [{ id: "sabor", label: "Sabor", value: "" }];
  const text = open({ customerSnapshot: { name: "Eva" }, publicFormId: "f1", formAnswers });
  expect(text).toContain("OrigenEva#f1NombreEvaSaborSin respuesta");
  click(findButton("Copiar respuesta"));
  click(findButton("Compartir"));
  const answers = "Respuesta de formulario\nNombre: Eva\nSabor: ";
  expect(handedOver).toEqual([`copy: ${answers}`, `share: ${answers}`]);
});

test("an order without answers says so", () => {
  expect(open({})).toContain("OrigenClienteFormularioEsta orden no tiene respuestas de formulario guardadas.");
});

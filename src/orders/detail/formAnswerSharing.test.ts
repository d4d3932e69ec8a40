import { beforeEach, expect, test, vi } from "vitest";
import { createFormAnswerSharing } from "./formAnswerSharing";

let told: string[];
let copied: string[];
const { copyFormAnswerText, shareFormAnswerText } = createFormAnswerSharing((message) => told.push(message));

beforeEach(() => {
  told = [];
  copied = [];
});

const writeText = async (text: string) => void copied.push(text);
const refuse = async () => {
  throw new DOMException("Share canceled", "AbortError");
};

test.each([
  { what: "its sheet for sharing", device: { share: async () => {} }, says: [], copies: [] },
  {
    what: "a sheet that somebody closes",
    device: { share: refuse, clipboard: { writeText } },
    says: ["No se pudo compartir la respuesta."],
    copies: [],
  },
  {
    what: "only a clipboard",
    device: { clipboard: { writeText } },
    says: ["Respuesta copiada para compartir."],
    copies: ["Hola"],
  },
  { what: "neither", device: {}, says: ["No se pudo compartir la respuesta."], copies: [] },
])("answers are shared on a device with $what", async ({ device, says, copies }) => {
  vi.stubGlobal("navigator", device);
  await shareFormAnswerText("Hola");
  expect([told, copied]).toEqual([says, copies]);
});

test("whoever copies the answers hears whether it worked", async () => {
  vi.stubGlobal("navigator", { clipboard: { writeText } });
  await copyFormAnswerText("");
  await copyFormAnswerText("Hola");
  vi.stubGlobal("navigator", {});
  await copyFormAnswerText("Hola");
  expect([copied, told]).toEqual([["Hola"], ["Respuesta copiada.", "No se pudo copiar la respuesta."]]);
});

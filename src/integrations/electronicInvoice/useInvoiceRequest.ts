/*
 * Keeps the state of one invoice request and turns its outcome into two texts for the form. A
 * controller in a ref marks the running request, blocks a second one, and lets both the time limit
 * and the closing of the form cancel it. Answers pass through describeAnswer and errors through
 * describeFailure, so send ends in a new view either way.
 */
import { useEffect, useRef, useState } from "react";
import { toFields } from "../../core/rules/cloudValues";
import { cutText, toText } from "../../core/rules/text";
import type { ElectronicInvoicePilotPayload } from "./invoicePayload";
import { type ElectronicInvoicePilotResponse, sendElectronicInvoiceRequest } from "./sendInvoiceRequest";

interface RequestView {
  isSending: boolean;
  status: string;
  response: string;
}

const LIMIT_MS = 20_000;
const LONGEST_REASON = 1_000;

/** Sends one request at a time. Closing the form cancels it, and nothing more is reported. */
export function useInvoiceRequest() {
  const [view, setView] = useState<RequestView>({
    isSending: false,
    status: "Sin peticiones enviadas.",
    response: "La respuesta aparecerá aquí.",
  });
  // A ref changes at once, while state waits for the next render. Two calls to send in the same
  // render are therefore still told apart.
  const running = useRef<AbortController>(undefined);
  useEffect(() => () => running.current?.abort(), []);

  const refuse = (status: string) => setView({ isSending: false, status, response: "No se envió ninguna petición." });

  const send = async (payload: ElectronicInvoicePilotPayload) => {
    if (running.current) return;
    const request = new AbortController();
    running.current = request;
    setView({ isSending: true, status: "Esperando respuesta del servidor...", response: "" });
    // An abort by the timer and a broken connection both arrive as a rejection. This flag tells
    // them apart.
    let isLate = false;
    const timer = setTimeout(() => {
      isLate = true;
      request.abort();
    }, LIMIT_MS);
    // The time limit covers reading the body too, since the timer is cleared only after this.
    const outcome = await sendElectronicInvoiceRequest(payload, request.signal).then(describeAnswer, (error: unknown) =>
      describeFailure(error, isLate),
    );
    clearTimeout(timer);
    // Without this, each later send would return at its first line.
    running.current = undefined;
    setView({ isSending: false, ...outcome });
  };
  return { ...view, refuse, send };
}

function describeAnswer({ status, ok, text, truncated }: ElectronicInvoicePilotResponse) {
  const parts = [
    `HTTP ${status}`,
    ok ? "Respuesta recibida" : "El servidor devolvió un error",
    truncated && "Respuesta limitada a 128 KB",
  ];
  // The filter drops the false that stands for an answer that wasn't cut, which leaves for
  // instance "HTTP 201 · Respuesta recibida".
  return { status: parts.filter(Boolean).join(" · "), response: text };
}

function describeFailure(error: unknown, isLate: boolean) {
  // A missing or blank message gives the general sentence instead.
  const reason = toText(toFields(error).message).trim() || "No se recibió una respuesta del servidor.";
  return {
    status: isLate
      ? "Tiempo de espera agotado."
      : "No se pudo leer la respuesta (conexión, CORS o política de seguridad).",
    response: [
      `Error: ${cutText(reason, LONGEST_REASON)}`,
      "La petición pudo haber sido procesada. Comprueba el resultado con el proveedor antes de repetirla.",
    ].join("\n\n"),
  };
}

import { electronicInvoiceEndpoint } from "../../core/settings/deploymentSettings";
import type { ElectronicInvoicePilotPayload } from "./invoicePayload";

/** The service's answer, to be read by a person. */
export interface ElectronicInvoicePilotResponse {
  /** The HTTP status. */
  status: number;
  ok: boolean;
  text: string;
  /** True when the answer was longer than the text. */
  truncated: boolean;
}

export const ELECTRONIC_INVOICE_RESPONSE_LIMIT_BYTES = 128 * 1_024;

/** Sends the request only once. After a failure it isn't repeated, because the invoice could then exist twice. */
export async function sendElectronicInvoiceRequest(
  payload: ElectronicInvoicePilotPayload,
  signal: AbortSignal,
): Promise<ElectronicInvoicePilotResponse> {
  const response = await fetch(electronicInvoiceEndpoint, {
    method: "POST",
    headers: { "Content-Type": "application/json", Accept: "application/json" },
    body: JSON.stringify(payload),
    credentials: "omit",
    cache: "no-store",
    redirect: "error",
    referrerPolicy: "no-referrer",
    signal,
  });
  const { status, ok } = response;
  const { text, truncated } = await readBeginning(response);
  return { status, ok, text: (truncated ? text : formatJson(text)) || "(Respuesta vacía)", truncated };
}

async function readBeginning({ body }: Response): Promise<{ text: string; truncated: boolean }> {
  const decoder = new TextDecoder();
  const reader = body?.getReader();
  let [text, free] = ["", ELECTRONIC_INVOICE_RESPONSE_LIMIT_BYTES];
  for (let part = await reader?.read(); part?.value; part = await reader?.read()) {
    text += decoder.decode(part.value.subarray(0, free), { stream: true });
    free -= part.value.length;
    if (free < 0) {
      // This isn't awaited, because the rest of the answer may never end.
      void reader?.cancel().catch(() => {});
      return { text, truncated: true };
    }
  }
  return { text: text + decoder.decode(), truncated: false };
}

function formatJson(text: string): string {
  try {
    return JSON.stringify(JSON.parse(text), null, 2);
  } catch {
    return text;
  }
}

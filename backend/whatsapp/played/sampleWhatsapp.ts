import type { RunChange } from "../../draft";
import type { Whatsapp } from "../../services/whatsapp";
import { askAccount, exchangeCode, forgetToken, sendMessage, toWhatsappAccount } from "./accounts";

/** Creates Meta as the local backend simulates it. People try it on its own pages (`metaPages.ts`). */
export const createSampleWhatsapp = (change: RunChange): Whatsapp => ({
  signup: { appId: "quorvi-local", configurationId: "quorvi-notices" },
  openAccount: (code, chosen) => change((draft) => exchangeCode(draft, code, chosen)),
  findAccount: (access) => change((draft) => toWhatsappAccount(askAccount(draft, access))),
  sendMessage: (message, access) => change((draft) => sendMessage(draft, askAccount(draft, access), message)),
  returnToken: (access) => change((draft) => forgetToken(draft, askAccount(draft, access), access.token)),
});

/*
 * Shows the permission form and turns its answer into a redirect. Both steps look up the same
 * attempt by the `state` value in the query, which the form's post keeps because the form has no
 * action of its own. The answer goes back to PERMISSION_PATH with that state and either a code or
 * an error.
 */
import { escapeHtml } from "../../pages";
import { findAttempt } from "../authorization";
import { PERMISSION_PATH } from "../marketplaceCalls";
import { openSeller, type SellerKind, sellerKinds } from "./openSeller";
import type { MarketplacePage, PageAnswer } from "./pageAnswers";

const tooLate: PageAnswer = {
  title: "Esta solicitud venció",
  html: "<p>Vuelve a Quorvi y conecta la cuenta otra vez.</p>",
};

/**
 * Looks at own keys only, so an inherited name such as "toString" doesn't pass as a kind.
 */
const isSellerKind = (text: string): text is SellerKind => Object.hasOwn(sellerKinds, text);

/** The page where a seller allows Quorvi to manage their stock, or refuses. */
export const authorizationPage: MarketplacePage = {
  show(reader, { query }) {
    const attempt = findAttempt(reader, query.get("state") ?? "");
    if (!attempt) return tooLate;
    const choices = Object.entries(sellerKinds).map(
      ([kind, { nickname, description }], index) =>
        `<label class="choice"><input type="radio" name="seller" value="${kind}"${index === 0 ? " checked" : ""}>
        <span>${nickname}<span class="muted">${description}</span></span></label>`,
    );
    return {
      title: "Quorvi quiere conectarse con tu cuenta",
      html: `
        <p>Para la tienda <strong>${escapeHtml(attempt.storeName)}</strong>, podrá leer tus publicaciones y ventas, y cambiar su stock.</p>
        <form method="post" class="card padded">
          <fieldset><legend>¿Con qué cuenta?</legend>${choices.join("")}</fieldset>
          <button class="main-action" name="answer" value="yes">Permitir</button>
          <button name="answer" value="no">Cancelar</button>
        </form>`,
    };
  },

  act(draft, { query, form }) {
    const id = query.get("state") ?? "";
    const kind = form.get("seller") ?? "";
    const attempt = findAttempt(draft, id);
    if (!attempt) return tooLate;
    // The kind arrives as plain text from the form, so it has to be checked before openSeller gets
    // it. A "yes" with an unknown kind counts as a refusal.
    const isAllowed = form.get("answer") === "yes" && isSellerKind(kind);
    const answer = new URLSearchParams({ state: id });
    if (isAllowed) answer.set("code", openSeller(draft, attempt, kind));
    else answer.set("error", "access_denied");
    return { title: "", html: "", next: `${PERMISSION_PATH}?${answer}` };
  },
};

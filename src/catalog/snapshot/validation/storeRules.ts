/*
 * Checks the store's part of a snapshot: its HTML, its image addresses, its contacts and its
 * social links. validateStore walks the lists and passes each contact and each block of the about
 * page, with its indexed path, to a helper. The issues come back as one flat list.
 */
import { type Fields, toFields } from "../../../core/rules/cloudValues";
import { isSafeHttpUrl } from "../../../core/rules/safeAddresses";
import { asArray } from "../../../core/rules/text";
import { extractWhatsAppPhone } from "../../../core/rules/whatsApp";
import { PUBLIC_CONTACT_FIELDS } from "../publicFields";
import {
  buildIssue,
  checkPublicImageUrl,
  hasPresentValue,
  hasUnsafeHtml,
  reportDisallowedFields,
  type SnapshotValidationIssue,
} from "./validationIssues";

/**
 * Eight contacts pass. A ninth adds one issue for the list, and all nine are still checked.
 */
const MOST_CONTACTS = 8;

export function validateStore(store: Fields): SnapshotValidationIssue[] {
  const contacts = asArray(store.contacts);
  return [
    ...checkHtml(store.descriptionHtml, "store.descriptionHtml", "HTML de tienda no esta sanitizado."),
    ...checkPublicImageUrl(store.logoUrl, "store.logoUrl"),
    ...(contacts.length > MOST_CONTACTS
      ? [buildIssue("store.contacts", "El catalogo publico admite hasta 8 contactos.")]
      : []),
    ...contacts.flatMap((contact, index) => validateContact(contact, `store.contacts.${index}`)),
    ...asArray(store.aboutPhotos).flatMap((photo, index) => checkPublicImageUrl(photo, `store.aboutPhotos.${index}`)),
    ...asArray(store.aboutBlocks).flatMap((block, index) =>
      validateAboutBlock(toFields(block), `store.aboutBlocks.${index}`),
    ),
    ...asArray(store.socialLinks).flatMap((link, index) =>
      isSafeHttpUrl(toFields(link).url) ? [] : [buildIssue(`store.socialLinks.${index}.url`, "Link social no seguro.")],
    ),
  ];
}

function checkHtml(html: unknown, path: string, message: string): SnapshotValidationIssue[] {
  return hasUnsafeHtml(html) ? [buildIssue(path, message)] : [];
}

function validateContact(contact: unknown, path: string): SnapshotValidationIssue[] {
  // The phone counts only if extractWhatsAppPhone gets a number out of it, so a contact with a
  // name and an unusable phone is incomplete.
  const isComplete = hasPresentValue(contact, "name") && extractWhatsAppPhone(toFields(contact).phone) !== "";
  return [
    ...reportDisallowedFields(contact, PUBLIC_CONTACT_FIELDS, `${path}.`),
    ...(isComplete ? [] : [buildIssue(path, "Contacto publico incompleto o invalido.")]),
  ];
}

/**
 * The type decides what is looked at: the content of a text, or the addresses of an image. Blocks
 * of other types give no issue.
 */
function validateAboutBlock({ type, src, images, content }: Fields, path: string): SnapshotValidationIssue[] {
  if (type === "text") return checkHtml(content, `${path}.content`, "HTML de portada no esta sanitizado.");
  if (type !== "image") return [];
  return [
    ...checkPublicImageUrl(src, `${path}.src`),
    ...asArray(images).flatMap((image, index) => checkPublicImageUrl(image, `${path}.images.${index}`)),
  ];
}

const NOBODY = "function makers() {\n      return [];";

/**
 * `firestore.rules` and `storage.rules` as a project gets them, with the addresses of Quorvi's own people: rules can't read the
 * setting that the site and its functions know them by.
 */
export function nameMakers(rules: string, emails: readonly string[]): string {
  if (!rules.includes(NOBODY)) throw new Error("The rules have no place for the makers' addresses.");
  return rules.replace(NOBODY, () => NOBODY.replace("[]", JSON.stringify(emails)));
}

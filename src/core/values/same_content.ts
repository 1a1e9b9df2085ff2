const contentOf = (value: unknown) =>
  JSON.stringify(value, function (this: object, name, part) {
    const isFile = Object.keys(this).some((key) => /(oss|local|asset)Id$/i.test(key));
    return isFile && /^(.*url|name)$/i.test(name) ? undefined : part;
  });

/**
 * Compares JSON values. Stored files count as the same if their ids are: their addresses are signed again with each
 * answer, and only this device knows their names.
 */
export const isSameContent = (one: unknown, other: unknown): boolean => contentOf(one) === contentOf(other);

/** iPhones have it from iOS 18 on. The entry imports this before anything that reads addresses. */
URL.parse ??= (url, base) => (URL.canParse(url, base) ? new URL(url, base) : null);

export {};

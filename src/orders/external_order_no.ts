/** The number of an order placed elsewhere. Copying it often adds blanks. */
export const readExternalOrderNo = (typed: string): string => typed.replace(/\s+/g, '');

/** Returns what is wrong with a number, as a request to the user. */
export const externalOrderNoFault = (orderNo: string): string | undefined =>
  /^[\w-]{4,64}$/.test(orderNo) ? undefined : '订单号格式不正确，请从订单详情中复制完整单号';

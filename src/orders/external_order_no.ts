/** The number of an order placed on another platform. Copied numbers often contain spaces. */
export const readExternalOrderNo = (typed: string): string => typed.replace(/\s+/g, '');

/** Returns an error message for an invalid number. */
export const externalOrderNoFault = (orderNo: string): string | undefined =>
  /^[\w-]{4,64}$/.test(orderNo) ? undefined : '订单号格式不正确，请从订单详情中复制完整单号';

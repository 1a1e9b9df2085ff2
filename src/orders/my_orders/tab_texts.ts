import type { OrderSide, ServiceOrderTab } from '../order_status';

export function tabLabel(tab: ServiceOrderTab, side: OrderSide): string {
  if (tab === 'todo') return side === 'provider' ? '待接' : '待支付';
  return labels[tab];
}

const labels: Record<Exclude<ServiceOrderTab, 'todo'>, string> = {
  ongoing: '进行中',
  confirm: '待确认',
  review: '待评价',
  done: '已完成',
  after: '纠纷',
  closed: '已关闭',
};

type EmptyText = readonly [title: string, hint: string];

const emptyTexts: Record<OrderSide, Partial<Record<ServiceOrderTab, EmptyText>>> = {
  provider: {
    todo: ['还没有待接的单', '老板付款后订单会出现在这里，接单前先看清需求'],
    ongoing: ['这一栏还没有单', '接单后记得传开始和完成截图再结单'],
    confirm: ['没有等待确认的单', '提交完成凭证后会进入这里，等老板核对'],
    done: ['还没有完成的单', '完成的订单会留在这里，方便对账'],
    after: ['没有纠纷中的单', '老板或你发起纠纷后会出现在这里'],
    closed: ['没有已关闭的单', '被取消或退款的订单会留在这里'],
  },
  buyer: {
    todo: ['没有待支付的单', '下单后未付款的订单会出现在这里'],
    ongoing: ['这一栏还没有单', '下单后可以在这里跟进服务进度'],
    review: ['没有待评价的单', '确认完成后记得评价一下大神'],
    done: ['还没有完成的单', '完成的订单会留在这里'],
    after: ['没有纠纷中的单', '发起纠纷后可以在这里查看处理进度'],
    closed: ['没有已关闭的单', '取消或退款的订单会留在这里'],
  },
};

/** The texts of an empty tab. */
export const emptyTextOf = (tab: ServiceOrderTab, side: OrderSide): EmptyText =>
  emptyTexts[side][tab] ?? ['这一栏还没有单', '换个分类看看'];

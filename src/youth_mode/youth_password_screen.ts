import { makeAutoObservable } from 'mobx';
import { PadMessage } from './pad_message';
import { youthMode } from './youth_mode';

export class YouthPasswordScreen {
  readonly message = new PadMessage();
  /** The first entry, which the second has to match. */
  private chosen = '';

  constructor(private readonly onSet: () => void) {
    makeAutoObservable(this, {}, { autoBind: true, deep: false });
  }

  get isRepeating() {
    return this.chosen !== '';
  }

  async enter(password: string) {
    const { chosen, message } = this;
    if (!chosen) {
      this.chosen = password;
      message.tell('');
      return;
    }
    if (password !== chosen) message.fail('两次输入不一致，请重新设置');
    else if (await message.guard(() => youthMode.enable(chosen, password))) this.onSet();
    this.chosen = '';
  }
}

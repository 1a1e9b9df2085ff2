/*
 * Shows the text inputs: a chat composer with emoji, search fields, a growing text area and a
 * login form. The fields are controlled, so their text lives in state here and comes back through
 * a setter on each change. The composer goes further and keeps the selection together with the
 * text, because an emoji tapped outside the field must land where the caret was.
 */
import { useState } from 'react';
import { Tappable } from '@/ui_kit/basics/tappable';
import { type Draft, emptyDraft } from '@/ui_kit/inputs/emoji_editor';
import { EmojiField } from '@/ui_kit/inputs/emoji_field';
import { emojiCodes, emojiLabel, emojiPicture, emojiToken } from '@/ui_kit/inputs/emoji_set';
import { buildEmojiSpans } from '@/ui_kit/inputs/emoji_text';
import { FocusReleaseArea, KeyboardKeepRegion } from '@/ui_kit/inputs/focus_rules';
import { FormBackdrop } from '@/ui_kit/inputs/form_backdrop';
import { FormInputField } from '@/ui_kit/inputs/form_input_field';
import { SearchField, SearchHeader } from '@/ui_kit/inputs/search_field';
import { SingleLineField } from '@/ui_kit/inputs/single_line_field';
import { TextArea } from '@/ui_kit/inputs/text_area';
import { digitsOnly } from '@/ui_kit/inputs/text_entry';
import OutlineShield from '~icons/ic/outline-shield';
import RoundPhoneAndroid from '~icons/ic/round-phone-android';

function Composer() {
  // Text, start and end of the selection sit in one object and change in one step, so the caret
  // can't point into an older text.
  const [draft, setDraft] = useState(emptyDraft);
  // The first message mixes codes with one that has no picture, to show that an unknown code stays
  // as typed.
  const [sent, setSent] = useState(['今晚开黑吗[e:smile][e:fire]，不认识的 [e:nobody] 照原样显示']);
  // Puts the token in place of the selection, or at the caret when start equals end. With text
  // 'ab', caret 1 and the nine characters of '[e:smile]', the result is 'a[e:smile]b' with the
  // caret at 10, right behind the token, so a second tap continues from there.
  const insert = (token: string) => {
    const text = draft.text.slice(0, draft.start) + token + draft.text.slice(draft.end);
    const caret = draft.start + token.length;
    setDraft({ text, start: caret, end: caret });
  };
  // Used by the field and by the button. An empty text adds no message, while the draft is reset
  // in either case, which also returns the caret to the initial position.
  const send = () => {
    if (draft.text) setSent([...sent, draft.text]);
    setDraft(emptyDraft);
  };
  // The index can serve as the key because messages are appended and neither removed nor moved.
  // The draft is printed as JSON so that start and end, which can't be seen in the field, can be
  // read from the page.
  return (
    <KeyboardKeepRegion>
      <ol data-testid="sent" className="flex flex-col items-start gap-8">
        {sent.map((text, index) => (
          <li
            key={index}
            className="rounded-10 bg-surface px-12 py-8 text-15 whitespace-pre-wrap wrap-anywhere"
          >
            {buildEmojiSpans(text)}
          </li>
        ))}
      </ol>
      <div className="flex items-end gap-8">
        <div className="min-w-0 flex-1 rounded-16 border bg-surface px-10">
          <EmojiField
            draft={draft}
            onChange={(next: Draft) => setDraft(next)}
            onSend={send}
            maxLength={200}
            placeholder="说点什么"
          />
        </div>
        <Tappable className="h-36 rounded-full bg-accent px-14 text-13 text-on-accent" onTap={send}>
          发送
        </Tappable>
      </div>
      <output data-testid="draft" className="text-11 wrap-anywhere text-tertiary">
        {JSON.stringify(draft)}
      </output>
      <div className="flex flex-wrap gap-8">
        {emojiCodes.slice(0, 16).map((code) => (
          <Tappable key={code} label={emojiLabel(code)} onTap={() => insert(emojiToken(code))}>
            <img src={emojiPicture(code)} alt="" className="size-30" />
          </Tappable>
        ))}
      </div>
    </KeyboardKeepRegion>
  );
}

export default function Inputs() {
  // Shared by the search header and the search field below it: typing in one changes the other.
  const [query, setQuery] = useState('雪原');
  const [name, setName] = useState('');
  // Starts with text so that the 清空备注 button has something to remove. The button changes the value
  // from outside the field, and the area has to follow in height as well as in content.
  const [note, setNote] = useState('今晚八点之后都可以，最好是声音好听的。');
  // Phone and code stay strings, since a number would lose leading zeros.
  const [phone, setPhone] = useState('');
  const [code, setCode] = useState('');
  // The numeric inputMode just suggests a keyboard and doesn't refuse letters from a paste or a
  // hardware keyboard, hence the digitsOnly filter beside it. In the login block the wrapper of
  // the fields is relative and follows the backdrop, so it paints on top as long as neither sets a
  // z-index. The code field has no action set, unlike the phone field, which leads on to the next
  // one.
  return (
    <FocusReleaseArea>
      <div className="flex flex-col gap-12 p-16">
        <div className="-mx-16 -mt-16">
          <SearchHeader title="聊天记录" value={query} onChange={setQuery} placeholder="搜索当前聊天记录" />
        </div>
        <SearchField value={query} onChange={setQuery} placeholder="搜索互关好友" />
        <Composer />
        <SingleLineField
          value={name}
          onChange={setName}
          maxLength={24}
          placeholder="群名称（选填，不填按成员昵称生成）"
        />
        <KeyboardKeepRegion>
          <TextArea
            value={note}
            onChange={setNote}
            minLines={2}
            maxLines={4}
            maxLength={200}
            placeholder="备注"
          />
          <Tappable className="self-start text-13 text-accent" onTap={() => setNote('')}>
            清空备注
          </Tappable>
        </KeyboardKeepRegion>
        <div className="relative -mx-16 flex h-520 flex-col justify-center gap-12 px-22">
          <FormBackdrop />
          <div className="relative flex flex-col gap-12">
            <FormInputField
              icon={<RoundPhoneAndroid />}
              value={phone}
              onChange={setPhone}
              filter={digitsOnly}
              maxLength={11}
              inputMode="numeric"
              action="next"
              placeholder="请输入手机号"
            />
            <FormInputField
              icon={<OutlineShield />}
              value={code}
              onChange={setCode}
              filter={digitsOnly}
              maxLength={6}
              inputMode="numeric"
              placeholder="短信验证码"
              obscure
              trailing={<span className="text-13 font-bold text-accent">获取验证码</span>}
            />
          </div>
        </div>
      </div>
    </FocusReleaseArea>
  );
}

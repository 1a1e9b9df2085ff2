import { readObjects, readTexts } from '@/core/values/list_readers';
import { exactTextOf, intOf, type JsonObject, objectOf, textsIn } from '@/core/values/readers';
import { type ChatElem, elemTypes, type ImageVersion, type Message } from './records';

type ElemOf<Type> = Extract<ChatElem, { elemType: Type }>['elem'];

const readVersion = (json: JsonObject): ImageVersion => ({
  type: intOf(json.type) as ImageVersion['type'],
  ...textsIn(json, 'id', 'url', 'localPath'),
  width: intOf(json.width),
  height: intOf(json.height),
});

const readMember = (json: unknown) =>
  textsIn(objectOf(json), 'userId', 'nickname', 'nameCard', 'friendRemark');

const readers: { [Type in ChatElem['elemType']]: (json: JsonObject) => ElemOf<Type> } = {
  [elemTypes.none]: () => ({}),
  [elemTypes.text]: ({ text }) => ({ text: exactTextOf(text) }),
  [elemTypes.custom]: ({ data, desc }) => ({ data: exactTextOf(data), desc: exactTextOf(desc) }),
  [elemTypes.image]: (json) => ({
    ...textsIn(json, 'path', 'id'),
    images: readObjects(json.images, readVersion),
  }),
  [elemTypes.sound]: (json) => ({ ...textsIn(json, 'path', 'id', 'url'), duration: intOf(json.duration) }),
  [elemTypes.video]: (json) => ({
    ...textsIn(json, 'path', 'id', 'url', 'snapshotPath', 'snapshotUrl'),
    size: intOf(json.size),
    duration: intOf(json.duration),
    snapshotWidth: intOf(json.snapshotWidth),
    snapshotHeight: intOf(json.snapshotHeight),
  }),
  [elemTypes.file]: (json) => ({ ...textsIn(json, 'path', 'id', 'url', 'name'), size: intOf(json.size) }),
  [elemTypes.location]: ({ desc }) => ({ desc: exactTextOf(desc) }),
  [elemTypes.face]: ({ data }) => ({ data: exactTextOf(data) }),
  [elemTypes.merged]: (json) => ({ ...textsIn(json, 'title'), abstracts: readTexts(json.abstracts) }),
  [elemTypes.groupTips]: (json) => ({
    type: intOf(json.type),
    operator: readMember(json.operator),
    members: readObjects(json.members, readMember),
    changes: readObjects(json.changes, ({ type }) => ({ type: intOf(type) })),
  }),
  [elemTypes.groupReport]: (json) => ({
    ...textsIn(json, 'operatorId', 'operatorName', 'message'),
    type: intOf(json.type),
    shutUpTime: intOf(json.shutUpTime),
  }),
};

/**
 * Validates a message, because any client may have written its content. Invalid fields count as missing.
 */
export function readMessage(told: Message): Message {
  const known = Object.values(elemTypes).find((type) => type === told.elemType) ?? elemTypes.none;
  return { ...told, elemType: known, elem: readers[known](objectOf(told.elem)) } as Message;
}

#include "book.h"

#include <stdio.h>

// TODO : 人数の上限をなくす
#define ROOM 1000

/* 使い方: address 名前 */
int main(int argc, char **argv) {
	static struct person people[ROOM];
	int count = book_read("住所録.txt", people, ROOM);
	if (argc < 2 || count < 0) {
		puts("使い方: address 名前");
		return 1;
	}
	const struct person *found = book_find(people, count, argv[1]);
	if (!found) {
		printf("「%s」は見つかりません。\n", argv[1]);
		return 1;
	}
	printf("%s  %s\n", found->name, found->phone);
	return 0; // DONE : 終了コード
}
